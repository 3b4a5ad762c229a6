// What people set for themselves and, for the clinic's owner, the way into the clinic's administration. It shows a deck of
// sections, and then the chosen section in place of the deck. Closed sections are hidden, not unmounted, so that they are
// read already and keep what somebody has begun in them.
import { Icon } from "../../kit/Icon.tsx";
import { useStaff } from "../workspace/staff-context.tsx";
import arrows from "./deck/arrows.module.css";
import { SettingsDeckCard } from "./deck/SettingsDeckCard.tsx";
import { SETTINGS_SECTIONS } from "./deck/sections.tsx";
import { useOpenSection } from "./deck/use-open-section.ts";
import styles from "./SettingsScreen.module.css";
import { useSettingsTexts } from "./use-settings-texts.ts";

const TITLE_ID = "settings-deck-title";

export function SettingsScreen() {
  const staff = useStaff();
  const texts = useSettingsTexts();
  const shown = SETTINGS_SECTIONS.filter(({ isShown }) => isShown(staff));
  const { open, setOpen, backButton, cards } = useOpenSection(shown.map(({ id }) => id));
  const opened = shown.find(({ id }) => id === open);

  return (
    <section className={styles.screen} data-screen-label="Settings">
      {opened && (
        <header className={styles.head}>
          <button
            ref={backButton}
            type="button"
            className={arrows.back}
            onClick={() => setOpen(null)}
            data-btn="back"
            data-settings-deck-back=""
          >
            <Icon name="back" size={22} />
            {texts.setDeckBack}
          </button>
          <h2 id={TITLE_ID}>{texts[opened.title]}</h2>
        </header>
      )}

      <div className={styles.deck} hidden={opened !== undefined} data-settings-deck="">
        <p>{texts.setDeckLede}</p>
        {shown.map(({ id, icon, title, hint }) => (
          <SettingsDeckCard
            key={id}
            ref={(card) => {
              cards.current[id] = card;
            }}
            id={id}
            icon={icon}
            title={texts[title]}
            hint={texts[hint]}
            onOpen={() => setOpen(id)}
          />
        ))}
      </div>

      {SETTINGS_SECTIONS.map(({ id, Body }) => (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset has a browser style of its own
        <div
          key={id}
          id={`settings-sec-${id}`}
          role="group"
          aria-labelledby={TITLE_ID}
          className={styles.section}
          hidden={id !== open}
          data-settings-section={id}
          data-settings-section-body={id}
        >
          <Body onOpen={setOpen} />
        </div>
      ))}
    </section>
  );
}
