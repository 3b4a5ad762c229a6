// The root of every portal page: the clinic's colours, with its name and initials faintly in the background. Dialogs and
// the picture viewer are drawn into it, so that they have these colours too.
import { type ReactNode, useLayoutEffect, useMemo } from "react";
import type { BrandGrade } from "../../data/records/portal.ts";
import { useTouchMark } from "../../kit/use-touch-mark.ts";
import type { Lang } from "../../shell/boot/language.ts";
import "../look/surface.css";
import styles from "./PortalGround.module.css";
import { portalTheme } from "./portal-theme.ts";

type PortalGroundProps = {
  lang: Lang;
  palette?: string | null;
  grade?: BrandGrade | null;
  initials?: string;
  clinicName?: string;
  children: ReactNode;
};

export function PortalGround(props: PortalGroundProps) {
  const { lang, palette, grade, initials = "", clinicName = "", children } = props;
  const theme = useMemo(() => portalTheme(palette ?? "emerald", grade ?? null), [palette, grade]);
  usePageBehind(theme["--site-canvas"] ?? "");
  useTouchMark();
  return (
    <div
      className={styles.ground}
      style={theme}
      data-surface="portal"
      data-app-root=""
      dir={lang === "ar" ? "rtl" : "ltr"}
      lang={lang}
    >
      <div className={styles.decor} aria-hidden="true">
        <span className={styles.initials}>{initials}</span>
        <span className={styles.name}>
          <span>{clinicName}</span>
        </span>
      </div>
      {children}
    </div>
  );
}

/**
 * What shows when somebody pulls the page beyond its end, and the colour of the browser's own bars. The portal is light, also
 * on a device that prefers dark.
 */
function usePageBehind(colour: string): void {
  useLayoutEffect(() => {
    const { style } = document.documentElement;
    style.setProperty("--app-ground", colour);
    style.colorScheme = "light";
    const bars = [...document.querySelectorAll<HTMLMetaElement>("meta[name=theme-color]")];
    const before = bars.map(({ content }) => content);
    for (const bar of bars) bar.content = colour;
    return () => {
      style.removeProperty("--app-ground");
      style.colorScheme = "";
      for (const [place, bar] of bars.entries()) bar.content = before[place] ?? "";
    };
  }, [colour]);
}
