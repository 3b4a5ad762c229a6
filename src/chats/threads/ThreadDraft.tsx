// Each conversation keeps what somebody has begun to write in it, also while they look at another one.
import type { ReactNode } from "react";
import { DraftKeeper } from "../../workspace/drafts.tsx";
import type { ThreadKey } from "../threads.ts";

export const ThreadDraft = ({ of, children }: { of: ThreadKey; children: ReactNode }) => (
  <DraftKeeper key={of} name={`chat:${of}`} placeOf={() => 0}>
    {children}
  </DraftKeeper>
);
