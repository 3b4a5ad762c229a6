// The clinic's number, for whoever gets no further here. Nothing for a clinic without one.
import { telHref } from "../../kit/tel-href.ts";
import { usePortal } from "../portal-context.ts";
import styles from "./CallClinic.module.css";
import { ppType } from "./style-tokens.ts";

export function CallClinic() {
  const { t, brand } = usePortal();
  const call = telHref(brand?.phone);
  if (!call) return null;
  return (
    <p className={styles.line} style={ppType.small}>
      {t.footCall}{" "}
      <a href={call} dir="ltr">
        {brand?.phone}
      </a>
    </p>
  );
}
