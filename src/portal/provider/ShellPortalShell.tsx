// The frame of all portal pages. It stays while somebody goes from the sign-in to their visits.
import { type ReactNode, useEffect, useState } from "react";
import { isBundledShell } from "../../data/requests/api-fetch.ts";
import { type Lang, resolveShellLang } from "../../shell/boot/language.ts";
import { LOADING_LABEL, ShellBootPlaceholder } from "../../shell/boot/ShellBootPlaceholder.ts";
import { useShellRouter } from "../../shell/routes/router.ts";
import { loadTexts, STR } from "../dictionary/dictionary.ts";
import { ElsewhereScreen } from "./notices.tsx";
import { PortalGround } from "./PortalGround.tsx";
import { PortalProvider } from "./PortalProvider.tsx";

// The texts load together with the page's code.
void loadTexts(resolveShellLang("portal"));

export function ShellPortalShell({ children }: { children: ReactNode }) {
  const [lang, setLang] = useState<Lang | null>(null);
  useEffect(() => setLang(resolveShellLang("portal")), []);
  if (!lang) return <ShellBootPlaceholder label={LOADING_LABEL} />;
  if (isBundledShell()) return <PortalElsewhere lang={lang} />;
  return <PortalProvider initialLang={lang}>{children}</PortalProvider>;
}

/** Patients' sessions are cookies of their clinic's own address, and don't reach it from these pages. */
function PortalElsewhere({ lang }: { lang: Lang }) {
  const router = useShellRouter();
  const [t, setTexts] = useState(STR[lang]);
  useEffect(() => void loadTexts(lang).then(() => setTexts(STR[lang])), [lang]);
  return (
    <PortalGround lang={lang}>
      {t && <ElsewhereScreen t={t} onBack={() => router.replace("/go")} />}
    </PortalGround>
  );
}
