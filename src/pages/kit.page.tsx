export { KitPage as default } from "../workspace/kit-page/KitPage.tsx";
