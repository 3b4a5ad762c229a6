/*
 * Passes the verdict and the retry of one read to `ListReadState`, with the loading text in the
 * page's language. Without `empty`, no text for an empty list is given.
 */
import { ListReadState } from "../kit/ListReadState.tsx";
import { useRecordsPage } from "./page-context.ts";
import type { Read } from "./use-read.ts";

/** What one read of this page says of itself. */
export function ReadState({ read, scope, empty }: { read: Read<unknown>; scope: string; empty?: string }) {
  const { isAr } = useRecordsPage();
  return (
    <ListReadState
      verdict={read.verdict}
      onRetry={read.retry}
      loadingText={isAr ? "جارٍ التحميل…" : "Loading…"}
      emptyText={empty}
      isAr={isAr}
      scope={scope}
      compact
    />
  );
}
