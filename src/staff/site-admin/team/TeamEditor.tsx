export const TeamEditor = (_props: { onDirtyChange?: (isDirty: boolean) => void }) => null;
