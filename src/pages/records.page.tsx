export { RecordsPage as default } from "../workspace/records-page/RecordsPage.tsx";
