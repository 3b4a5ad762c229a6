export { RecordsFrame as Frame } from "../workspace/records-page/RecordsFrame.tsx";
export { RecordsPage as default } from "../workspace/records-page/RecordsPage.tsx";
