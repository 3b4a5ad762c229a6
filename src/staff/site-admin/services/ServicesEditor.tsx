export const ServicesEditor = (_props: { onDirtyChange?: (isDirty: boolean) => void }) => null;
