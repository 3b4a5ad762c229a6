// Places on the chart and the ledger for parts with code of their own. A row without a component is a part that isn't
// built yet: nothing is shown in its place. The others are fetched when they are first shown.
import { type ComponentType, type LazyExoticComponent, Suspense } from "react";
import type { Id } from "../data/records/session.ts";

export type LatePartProps = {
  /** Below the patient's name: pictures, patient view, papers, export. */
  chartActions: { patientId: Id };
  /** What the patient owes. */
  balance: { patientId: Id };
  /** The payments of a visit's invoice. */
  visitPayments: { patientId: Id; visitId: Id };
};

type Late<Props> = LazyExoticComponent<ComponentType<Props>> | null;

const PARTS: { [Name in keyof LatePartProps]: Late<LatePartProps[Name]> } = {
  chartActions: null,
  balance: null,
  visitPayments: null,
};

export const hasLatePart = (name: keyof LatePartProps): boolean => PARTS[name] !== null;

export function LatePart<Name extends keyof LatePartProps>({
  name,
  ...props
}: { name: Name } & LatePartProps[Name]) {
  const Part = PARTS[name] as ComponentType<object> | null;
  return (
    Part && (
      <Suspense>
        <Part {...props} />
      </Suspense>
    )
  );
}
