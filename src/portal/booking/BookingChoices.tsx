// What the patient needs, and whom they would like to see.
import { type ReactNode, useId } from "react";
import type { SiteColleague } from "../../data/records/portal.ts";
import type { Id } from "../../data/records/session.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import type { PortalTexts } from "../dictionary/en.ts";
import { ppType } from "../look/style-tokens.ts";
import styles from "./BookingChoices.module.css";
import { BookingNotice, RetryButton } from "./BookingNotice.tsx";
import { choiceLook } from "./choice-look.ts";
import type { Services } from "./use-offer.ts";

const COPY = {
  en: {
    unread: "The clinic’s services could not be loaded.",
    none: "There is nothing to book online yet — please call the clinic.",
  },
  ar: {
    unread: "تعذّر تحميل خدمات العيادة.",
    none: "لا توجد خدمات للحجز عبر الإنترنت بعد — يُرجى الاتصال بالعيادة.",
  },
};

type ServiceChoiceProps = {
  isAr: boolean;
  t: PortalTexts;
  services: Services;
  chosen: Id | null;
  onChoose: (id: Id) => void;
  onRetry: () => void;
};

export function ServiceChoice({ isAr, t, services, chosen, onChoose, onRetry }: ServiceChoiceProps) {
  const copy = COPY[isAr ? "ar" : "en"];
  const { list, isUnread } = services;
  return (
    <Choices isAr={isAr} heading={t.chooseService}>
      {list.map((service) => (
        <Choice key={service.id} isChosen={service.id === chosen} onPress={() => onChoose(service.id)}>
          {inLanguage(service.nameEn, service.nameAr, isAr)}
        </Choice>
      ))}
      {list.length === 0 && (
        <BookingNotice text={isUnread ? copy.unread : copy.none}>
          {isUnread && <RetryButton isAr={isAr} onPress={onRetry} />}
        </BookingNotice>
      )}
    </Choices>
  );
}

type DentistChoiceProps = {
  isAr: boolean;
  t: PortalTexts;
  dentists: SiteColleague[];
  /** Null is anybody. */
  chosen: Id | null;
  onChoose: (id: Id | null) => void;
};

export const DentistChoice = ({ isAr, t, dentists, chosen, onChoose }: DentistChoiceProps) => (
  <Choices isAr={isAr} heading={t.j5ChooseDentist}>
    <Choice isChosen={!chosen} onPress={() => onChoose(null)}>
      {t.j5AnyDentist}
    </Choice>
    {dentists.map((dentist) => (
      <Choice key={dentist.id} isChosen={dentist.id === chosen} onPress={() => onChoose(dentist.id)}>
        {inLanguage(dentist.nameEn, dentist.nameAr, isAr)}
      </Choice>
    ))}
  </Choices>
);

function Choices({ isAr, heading, children }: { isAr: boolean; heading: string; children: ReactNode }) {
  const id = useId();
  return (
    <section aria-labelledby={id}>
      <h3 id={id} style={ppType.eyebrow(isAr)}>
        {heading}
      </h3>
      <div className={styles.choices}>{children}</div>
    </section>
  );
}

type ChoiceProps = { isChosen: boolean; onPress: () => void; children: ReactNode };

const Choice = ({ isChosen, onPress, children }: ChoiceProps) => (
  <button
    type="button"
    data-btn="ghost"
    aria-pressed={isChosen}
    style={choiceLook(isChosen ? "chosen" : "free")}
    onClick={onPress}
  >
    {children}
  </button>
);
