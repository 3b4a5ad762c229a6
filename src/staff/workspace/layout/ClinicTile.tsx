// The clinic's logo, or its initial when there is no logo to show. It leads home.
import type { Clinic } from "../../../data/records/session.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import { useStaff } from "../staff-context.tsx";
import styles from "./ClinicTile.module.css";
import type { ClinicLogo } from "./use-clinic-logo.ts";

export function clinicInitial({ initial, initialAr, name, nameAr }: Clinic, isAr: boolean): string {
  return inLanguage(initial, initialAr, isAr) || [...inLanguage(name, nameAr, isAr)].slice(0, 1).join("");
}

type ClinicTileProps = { size: "rail" | "header"; logo: ClinicLogo; isHome: boolean; goHome: () => void };

export function ClinicTile({ size, logo, isHome, goHome }: ClinicTileProps) {
  const { t, isAr, session } = useStaff();
  return (
    <button
      type="button"
      className={size === "rail" ? styles.rail : styles.header}
      aria-label={t.home}
      aria-current={isHome ? "page" : undefined}
      // On a phone it takes the place of the back button, which somebody may just have clicked twice.
      onClick={(event) => void (isSecondPress(event) || goHome())}
    >
      {!logo.isLoaded && clinicInitial(session.clinic, isAr)}
      {logo.src && (
        <img
          src={logo.src}
          alt=""
          hidden={!logo.isLoaded}
          onLoad={logo.onLoad}
          onError={logo.onError}
          data-clinic-logo-img=""
        />
      )}
    </button>
  );
}
