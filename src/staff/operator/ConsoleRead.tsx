// A list of the console, or why it isn't there. When it can't be read again, what was read before stays below that.
import type { ReactNode } from "react";
import { Spinner } from "../../kit/Spinner.tsx";
import { ReadFailure } from "../workspace/reads/ReadFailure.tsx";
import type { Read } from "../workspace/reads/use-read.ts";
import { useStaff } from "../workspace/staff-context.tsx";

type ConsoleReadProps<Value> = {
  read: Read<Value>;
  /** Says that it could not be read. */
  failed: string;
  mark: `data-sa-${string}`;
  children: (value: Value) => ReactNode;
};

export function ConsoleRead<Value>({ read, failed, mark, children }: ConsoleReadProps<Value>) {
  const { isAr } = useStaff();
  return (
    <>
      <ReadFailure reads={[read]} mark={mark}>
        {failed}
      </ReadFailure>
      {read.isLoading && <Spinner isAr={isAr} />}
      {read.value !== undefined && children(read.value)}
    </>
  );
}
