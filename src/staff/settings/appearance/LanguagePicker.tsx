// Switches the app between Arabic and English.
import { ChoiceButtons } from "../../../kit/fields/ChoiceButtons.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { SettingsBlock } from "../parts/SettingsBlock.tsx";

/** Each is named in its own language, for somebody who can't read the other. */
const LANGUAGES = [
  { id: "ar", label: "العربية", lang: "ar" },
  { id: "en", label: "English", lang: "en" },
] as const;

export function LanguagePicker() {
  const { lang, isAr, toggleLang } = useStaff();
  const title = isAr ? "اللغة" : "Language";
  return (
    <SettingsBlock title={title} data-settings-language="">
      <ChoiceButtons
        label={title}
        choices={LANGUAGES}
        chosen={lang}
        onChoose={toggleLang}
        mark="data-lang-option"
      />
    </SettingsBlock>
  );
}
