// A part of the brand's form with its title. When what had the focus in it is gone, somebody who works by keyboard goes on
// at the title.
import { type ReactNode, useRef } from "react";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import form from "../../staff-kit/admin-form/admin-form.module.css";

export function BrandCard({ title, hint, children }: { title: string; hint?: string; children: ReactNode }) {
  const heading = useRef<HTMLHeadingElement>(null);
  return (
    <section className={form.card} {...useLostFocus(heading)}>
      <h3 ref={heading} tabIndex={-1}>
        {title}
      </h3>
      {hint && <p className={form.hint}>{hint}</p>}
      {children}
    </section>
  );
}
