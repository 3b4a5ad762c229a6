export { RecordsPage as default } from "../workspace/records-page/RecordsPage.tsx";
export { StaffEntrance as Frame } from "../workspace/StaffEntrance.tsx";
