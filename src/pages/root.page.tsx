export { RootBootRedirect as default } from "../shell/routes/RootBootRedirect.tsx";
