// Every path of the patients' pages, until they open here. Nobody has chosen a language yet, so it speaks both.
import { Link } from "wouter";
import { DoorLink, FrontDoor } from "../shell/auth/FrontDoor.tsx";
import { usePageLanguage } from "../shell/auth/page-language.ts";

const COPY = {
  en: { title: "Patients", notOpen: "The patients’ pages are not open here yet.", back: "Back" },
  ar: { title: "المرضى", notOpen: "صفحات المرضى غير متاحة هنا بعد.", back: "رجوع" },
};

export default function PortalPage() {
  const [lang] = usePageLanguage("portal");
  return (
    <FrontDoor title={COPY[lang].title} lang={lang}>
      <p lang="ar" dir="rtl">
        {COPY.ar.notOpen}
      </p>
      <p lang="en" dir="ltr">
        {COPY.en.notOpen}
      </p>
      <Link href="/go" asChild>
        <DoorLink look="quiet">{COPY[lang].back}</DoorLink>
      </Link>
    </FrontDoor>
  );
}
