export { SignedInPage as default } from "../workspace/SignedInPage.tsx";
