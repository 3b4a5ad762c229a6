// The months that the analytics are about: a range that ends with this month, or single months.
export type Period = { range: "3m" | "6m" | "12m" | "ytd" } | { months: string[] };
