import { ListReadState } from "../../staff/workspace/reads/ListReadState.tsx";
import { type AnyRead, verdictOf } from "../../staff/workspace/reads/use-read.ts";
import { useStaff } from "../../staff/workspace/staff-context.tsx";

type ReadStateProps = {
  read: AnyRead;
  scope: string;
  empty?: string;
  /** Inside a page that says already that it shows the device's copies. */
  isPart?: boolean;
};

/** Says whether a read is loading, has failed, found nothing or shows a copy. */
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
