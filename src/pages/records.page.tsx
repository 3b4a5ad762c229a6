export { RecordsFrame as Frame } from "../trial/records/RecordsFrame.tsx";
export { RecordsPage as default } from "../trial/records/RecordsPage.tsx";
