// What the patient needs, and whom they would like to see.
import { type ReactNode, useId } from "react";
import type { OfferedService, SiteColleague } from "../../data/records/portal.ts";
import type { Id } from "../../data/records/session.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { Spinner } from "../../kit/Spinner.tsx";
import type { PortalTexts } from "../dictionary/en.ts";
import { NoticeBox, RetryButton } from "../look/NoticeBox.tsx";
import { ppType } from "../look/style-tokens.ts";
import styles from "./BookingChoices.module.css";
import { choiceLook } from "./choice-look.ts";
import type { Offered } from "./use-offer.ts";

/**
 * `unread` is for a list that failed to load, `none` for one that loaded empty. `unreadTeam`
 * differs from both: booking goes on without a dentist, and the text says so.
 */
const COPY = {
  en: {
    unread: "The clinic’s services could not be loaded.",
    none: "There is nothing to book online yet — please call the clinic.",
    unreadTeam: "The clinic’s dentists could not be loaded. You can also book without choosing one.",
  },
  ar: {
    unread: "تعذّر تحميل خدمات العيادة.",
    none: "لا توجد خدمات للحجز عبر الإنترنت بعد — يُرجى الاتصال بالعيادة.",
    unreadTeam: "تعذّر تحميل أسماء الأطباء. يمكنك الحجز أيضاً دون اختيار طبيب.",
  },
};

type ServiceChoiceProps = {
  isAr: boolean;
  t: PortalTexts;
  /**
   * Null is excluded by the type, so whoever renders this has to deal with an offer that isn't
   * there yet.
   */
  services: NonNullable<Offered<OfferedService>>;
  /**
   * With null, no service is shown as pressed.
   */
  chosen: Id | null;
  onChoose: (id: Id) => void;
  onRetry: () => void;
};

/**
 * The notice depends on the list being empty, not on `isUnread` alone: services that are there
 * stay on offer even if the flag is set. The flag then picks the text, and whether there is a
 * button to try again, which would be pointless for a clinic that offers nothing.
 */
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
        <NoticeBox text={isUnread ? copy.unread : copy.none}>
          {isUnread && <RetryButton isAr={isAr} onPress={onRetry} />}
        </NoticeBox>
      )}
    </Choices>
  );
}

type DentistChoiceProps = {
  isAr: boolean;
  t: PortalTexts;
  /** Null while they are being read. */
  dentists: SiteColleague[] | null;
  /**
   * Looked at apart from `dentists`: null there brings the spinner, this flag brings the notice
   * below whatever is listed.
   */
  isUnread?: boolean;
  /** Null is anybody. */
  chosen: Id | null;
  /**
   * Gets null from the first choice, which stands for anybody.
   */
  onChoose: (id: Id | null) => void;
  onRetry: () => void;
};

/**
 * The choice of anybody is rendered before the team and without waiting for it, so the patient can
 * go on while the dentists load or after that has failed.
 */
export const DentistChoice = (props: DentistChoiceProps) => {
  const { isAr, t, dentists, isUnread, chosen, onChoose, onRetry } = props;
  return (
    <Choices isAr={isAr} heading={t.j5ChooseDentist}>
      <Choice isChosen={!chosen} onPress={() => onChoose(null)}>
        {t.j5AnyDentist}
      </Choice>
      {dentists?.map((dentist) => (
        <Choice key={dentist.id} isChosen={dentist.id === chosen} onPress={() => onChoose(dentist.id)}>
          {inLanguage(dentist.nameEn, dentist.nameAr, isAr)}
        </Choice>
      ))}
      {!dentists && <Spinner isAr={isAr} size={26} />}
      {isUnread && (
        <div className={styles.news}>
          <NoticeBox text={COPY[isAr ? "ar" : "en"].unreadTeam}>
            <RetryButton isAr={isAr} onPress={onRetry} />
          </NoticeBox>
        </div>
      )}
    </Choices>
  );
};

/**
 * Both groups can be on the page together, so the heading's id comes from `useId`; a fixed one
 * would appear twice and name the wrong section.
 */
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

/**
 * `aria-pressed` tells a screen reader what the colours tell the eye, so both follow from
 * `isChosen`. A press on the chosen one calls `onPress` again and doesn't undo the choice; what a
 * repeated choice does is up to the parent.
 */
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
