import { ListReadState } from "../../workspace/reads/ListReadState.tsx";
import { type AnyRead, verdictOf } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

type ReadStateProps = {
  read: AnyRead;
  scope: string;
  empty?: string;
  /** The page around it says already that it shows copies. */
  isPart?: boolean;
};

/** What one read of this page says of itself. */
export function ReadState({ read, scope, empty, isPart = false }: ReadStateProps) {
  const { isAr, t } = useStaff();
  const verdict = verdictOf(read);
  return (
    <ListReadState
      verdict={{ ...verdict, cached: verdict.cached && !isPart }}
      onRetry={read.retry}
      loadingText={t.skLoading}
      emptyText={empty}
      isAr={isAr}
      scope={scope}
      compact
    />
  );
}
