// Some people double-click everything. When the first click removes a row, the second one hits the button of the next
// row, which has moved up.
export const isSecondPress = ({ detail }: { detail: number }): boolean => detail === 2;
