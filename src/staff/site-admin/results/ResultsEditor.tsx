export const ResultsEditor = (_props: { onDirtyChange?: (isDirty: boolean) => void }) => null;
