// Who is signed in and where, the references of their bookings, and what they may want to read about the app.

import type { ReactNode } from "react";
import type { ClinicBrand, PatientHeader, PortalUser, PortalVisit } from "../../data/records/portal.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { Icon } from "../../kit/Icon.tsx";
import { telHref } from "../../kit/tel-href.ts";
import { asWritten } from "../../kit/text-language.ts";
import { ExternalLink } from "../../shell/services/ExternalLink.tsx";
import { LEGAL_PATHS } from "../../shell/services/legal-paths.ts";
import type { PortalTexts } from "../dictionary/en.ts";
import { PortalInstallCard } from "../install/PortalInstallCard.tsx";
import { ppCard, ppInset, ppType } from "../look/style-tokens.ts";
import { clinicZone } from "../portal-dates.ts";
import styles from "./AccountTab.module.css";
import { BookingRow } from "./BookingRow.tsx";

/**
 * The tab keeps no state and reads nothing itself: all it shows comes from these props, apart from
 * the card for installing.
 */
type AccountTabProps = {
  isAr: boolean;
  t: PortalTexts;
  /** An operator looks. Their device has nothing to do with the patient. */
  isPreview?: boolean;
  /**
   * Null when nothing is known of the patient; the row with the name is then left out, and the
   * username still tells who is signed in.
   */
  patientLite: PatientHeader | null;
  sessionUser: PortalUser;
  brand: ClinicBrand;
  /**
   * Not just confirmed visits: requested and declined ones are listed too, and their rows say so.
   * An empty list gives a sentence in place of the rows.
   */
  upcoming: PortalVisit[];
  /** When the clinic was asked for them, in milliseconds. */
  readAt: number;
};

/**
 * Puts together the cards for identity, bookings, installing and the app. The zone in which the
 * bookings are judged comes from the brand, and `readAt` goes on to each row unchanged, so that
 * all rows are judged by the same moment.
 */
export function AccountTab(props: AccountTabProps) {
  const { isAr, t, isPreview, patientLite, sessionUser, brand, upcoming, readAt } = props;
  // Falls back to the other language: with no English name, “سارة كريم” is shown on the English
  // page too. If both are empty the result is falsy, and the row below isn't rendered.
  const name = inLanguage(patientLite?.displayNameEn, patientLite?.displayNameAr, isAr);
  const clinic = inLanguage(brand.nameEn, brand.nameAr, isAr);
  // The name and the clinic get their attributes from `asWritten`, because after a fallback their
  // language may differ from the page's. The username is fixed to left-to-right. An empty phone
  // drops the whole call line, its label included.
  return (
    <div className={styles.sections}>
      <header>
        <h1 className={styles.heading} style={ppType.h1}>
          <Icon name="person" size="0.9em" />
          {t.ppAccountTitle}
        </h1>
        <p className={styles.soft} style={ppType.body}>
          {t.ppAccountLede}
        </p>
      </header>

      <Card title={t.ppAccountIdentity} isRaised>
        <dl className={styles.rows}>
          {name && (
            <Detail term={t.ppAccountName}>
              <span data-portal-account-name="" {...asWritten(name)}>
                {name}
              </span>
            </Detail>
          )}
          <Detail term={t.ppAccountUsername}>
            <span dir="ltr" style={{ fontFamily: ppType.meta.fontFamily }} data-portal-account-username="">
              {sessionUser.username}
            </span>
          </Detail>
          <Detail term={t.ppAccountClinic}>
            <span {...asWritten(clinic)}>{clinic}</span>
          </Detail>
        </dl>
        <p className={styles.soft} style={ppType.small}>
          {t.ppAccountUsernameHint}
        </p>
      </Card>

      <Card title={t.ppAccountBookings}>
        {upcoming.length > 0 ? (
          <ul className={styles.rows}>
            {upcoming.map((visit) => (
              <BookingRow key={visit.id} {...{ isAr, t, visit, readAt }} timezone={clinicZone(brand)} />
            ))}
          </ul>
        ) : (
          <p className={styles.soft} style={ppType.body}>
            {t.ppAccountNoBookings}
          </p>
        )}
      </Card>

      {!isPreview && <PortalInstallCard isAr={isAr} />}

      <Card title={t.ppAccountAbout} isRaised>
        {brand.phone && (
          <p style={ppType.body}>
            {t.footCall} <ClinicPhone phone={brand.phone} />
          </p>
        )}
        <p className={styles.soft} style={ppType.small} data-r9-copy="privacyLine">
          {t.ppPrivacyLine}
        </p>
        <div className={styles.links} style={ppType.small} data-portal-account-legal="">
          <ExternalLink href={LEGAL_PATHS.privacy}>{t.footPrivacy}</ExternalLink>
          <ExternalLink href={LEGAL_PATHS.terms}>{t.footTerms}</ExternalLink>
          <ExternalLink href={LEGAL_PATHS.agreement}>{t.footAgreement}</ExternalLink>
          <ExternalLink href="/download/patient">{t.footDownload}</ExternalLink>
        </div>
      </Card>
    </div>
  );
}

/**
 * Leave `isRaised` out for a flat card instead of passing false: React omits a data attribute that
 * is undefined, but writes false as the text “false”, which a selector for the bare attribute
 * would still match.
 */
type CardProps = { title: string; isRaised?: boolean; children: ReactNode };

/**
 * The title serves twice, as the visible heading and as the section's accessible name, so the two
 * can't drift apart.
 */
const Card = ({ title, isRaised, children }: CardProps) => (
  <section className={styles.card} style={ppCard()} aria-label={title} data-clay={isRaised && ""}>
    <h2 style={ppType.h2}>{title}</h2>
    {children}
  </section>
);

/**
 * One pair of a `dl`. HTML allows a `div` there as the wrapper of a `dt` and its `dd`, so this has
 * to stay a direct child of the list.
 */
const Detail = ({ term, children }: { term: string; children: ReactNode }) => (
  <div className={styles.row} style={ppInset()}>
    <dt className={styles.soft} style={ppType.small}>
      {term}
    </dt>
    <dd style={ppType.body}>{children}</dd>
  </div>
);

/**
 * Shows the number as the clinic wrote it, left-to-right in both branches, since on an Arabic page
 * the groups of Arabic digits would otherwise change their order.
 */
function ClinicPhone({ phone }: { phone: string }) {
  // The address is made from the digits, not from the text as it stands: “+٩٦٤ ٧٧٠ ١٢٣” becomes
  // “tel:+964770123”. For “12” there is no address, and the number is shown in bold without a
  // link.
  const call = telHref(phone);
  return call ? (
    <a className={styles.phone} href={call} dir="ltr" data-portal-account-tel="">
      {phone}
    </a>
  ) : (
    <b dir="ltr">{phone}</b>
  );
}
