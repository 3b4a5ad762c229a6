/** Attributes by which a screen's elements are found. */
export type Marks = { [name: `data-${string}`]: string | undefined };
