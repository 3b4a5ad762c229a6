import { ListReadState } from "../../workspace/reads/ListReadState.tsx";
import { useRecordsPage } from "./page-context.ts";
import type { Read } from "./use-read.ts";

type ReadStateProps = {
  read: Read<unknown>;
  scope: string;
  empty?: string;
  /** The page around it says already that it shows copies. */
  isPart?: boolean;
};

/** What one read of this page says of itself. */
export function ReadState({ read, scope, empty, isPart = false }: ReadStateProps) {
  const { isAr } = useRecordsPage();
  return (
    <ListReadState
      verdict={{ ...read.verdict, cached: read.verdict.cached && !isPart }}
      onRetry={read.retry}
      loadingText={isAr ? "جارٍ التحميل…" : "Loading…"}
      emptyText={empty}
      isAr={isAr}
      scope={scope}
      compact
    />
  );
}
