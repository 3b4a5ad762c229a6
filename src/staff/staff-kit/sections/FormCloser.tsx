// Stands above the form of a record that is open in its list: the record's name and ✕, which closes the form.

import type { Ref } from "react";
import { Icon } from "../../../kit/Icon.tsx";
import type { Marks } from "../../../kit/marks.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./FormCloser.module.css";

type FormCloserProps = Marks & {
  name: string;
  onClose: () => void;
  disabled?: boolean;
  ref?: Ref<HTMLButtonElement>;
};

export const FormCloser = ({ name, onClose, ...rest }: FormCloserProps) => (
  <button
    type="button"
    className={styles.closer}
    aria-expanded="true"
    aria-label={`${useStaff().t.alertClose}: ${name}`}
    onClick={onClose}
    {...rest}
  >
    <span {...AUTO_DIR}>{name}</span>
    <Icon name="cross" />
  </button>
);
