// Some people click everything twice. Where a press takes away what was pressed, the second one hits what stands there
// now, such as the next row's button.
export const isSecondPress = ({ detail }: { detail: number }): boolean => detail === 2;
