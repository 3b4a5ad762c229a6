export const BrandEditor = (_props: { onDirtyChange?: (isDirty: boolean) => void }) => null;
