export { KitPage as default } from "../trial/kit/KitPage.tsx";
