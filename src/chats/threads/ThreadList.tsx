// The conversations to choose from: patients, whom one can search, and the team.
import type { PatientThread, TeamThread, ThreadKey } from "../threads.ts";

type ThreadListProps = {
  patientThreads: PatientThread[];
  teamThreads: TeamThread[];
  selectedKey: ThreadKey;
  onSelect: (key: ThreadKey) => void;
};

export function ThreadList(_props: ThreadListProps) {
  return null;
}
