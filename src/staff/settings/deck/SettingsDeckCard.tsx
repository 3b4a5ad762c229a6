// A section's card on the deck. Screen readers also get what the section is for.

import type { Ref } from "react";
import { Icon, type IconName } from "../../../kit/Icon.tsx";
import hidden from "../../../kit/visually-hidden.module.css";
import styles from "./SettingsDeckCard.module.css";

type SettingsDeckCardProps = {
  /**
   * Also builds `aria-controls`, so the element with the section's content must carry the id
   * `settings-sec-` plus this value, such as `settings-sec-team`.
   */
  id: string;
  icon: IconName;
  title: string;
  hint: string;
  onOpen: () => void;
  /**
   * Reaches the button itself, which lets the parent focus the card again once its section closes.
   */
  ref: Ref<HTMLButtonElement>;
};

export const SettingsDeckCard = ({ id, icon, title, hint, onOpen, ref }: SettingsDeckCardProps) => (
  <button
    ref={ref}
    type="button"
    className={styles.card}
    onClick={onOpen}
    aria-controls={`settings-sec-${id}`}
    data-btn="card"
    data-settings-deck-card={id}
    data-settings-section-toggle={id}
  >
    <Icon name={icon} size={22} />
    <span className={styles.title}>{title}</span>
    <span className={hidden.hidden}>{hint}</span>
  </button>
);
