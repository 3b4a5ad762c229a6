// Stands in for all pages of the patient portal, which are not built yet.
import { Link } from "wouter";
import { DoorLink, FrontDoor } from "../shell/auth/FrontDoor.tsx";
import { usePageLanguage } from "../shell/auth/page-language.ts";

const COPY = {
  en: { title: "Patients", notOpen: "The patients’ pages are not open here yet.", back: "Back" },
  ar: { title: "المرضى", notOpen: "صفحات المرضى غير متاحة هنا بعد.", back: "رجوع" },
};

export default function PortalPage() {
  const [lang, chooseLang] = usePageLanguage("portal");
  const t = COPY[lang];
  return (
    <FrontDoor title={t.title} lang={lang} onLangChange={chooseLang}>
      <p>{t.notOpen}</p>
      <Link href="/go" asChild>
        <DoorLink look="quiet">{t.back}</DoorLink>
      </Link>
    </FrontDoor>
  );
}
