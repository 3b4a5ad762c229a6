import { useLocation } from "wouter";

/** The path that the person is on. */
export const useLivePathname = (): string => useLocation()[0];
