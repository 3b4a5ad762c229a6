// The conversation that is open. Each keeps what somebody has begun to write in it, also while they look at another one.
import { DraftKeeper } from "../../workspace/drafts.tsx";
import { idIn, type ThreadKey } from "../threads.ts";
import type { Chats } from "../use-chats.ts";
import { PatientThreadPane } from "./PatientThreadPane.tsx";
import { TeamThreadPane } from "./TeamThreadPane.tsx";

export function ThreadPane({ thread, chats }: { thread: ThreadKey; chats: Chats }) {
  const patientId = idIn("patient", thread);
  return (
    <DraftKeeper key={thread} name={`chat:${thread}`} placeOf={() => 0}>
      {patientId ? (
        <PatientThreadPane patientId={patientId} chats={chats} />
      ) : (
        <TeamThreadPane colleagueId={idIn("team", thread) || null} chats={chats} />
      )}
    </DraftKeeper>
  );
}
