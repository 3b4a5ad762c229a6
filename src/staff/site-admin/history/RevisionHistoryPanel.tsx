export const RevisionHistoryPanel = () => null;
