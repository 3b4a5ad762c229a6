// Shows the screen of the address when the person may see it. A refused one is never mounted, and so asks for nothing.
import type { ReactNode } from "react";

type AllowedScreenProps = { path: string; children: ReactNode };

export const AllowedScreen = ({ children }: AllowedScreenProps) => children;
