// For developers: pieces that screens are made of, in both directions, light and dark. Each of the four is a frame with
// its own page, so that the piece has a direction, a theme, a width and a page below it, as on a screen.
import { Link, useSearch } from "wouter";
import type { Lang } from "../../shell/boot/language.ts";
import type { StaffThemeId } from "../../shell/boot/theme-mode.ts";
import { KIT_PATH } from "../../shell/routes/routes.ts";
import styles from "./KitPage.module.css";
import { PieceFrame } from "./PieceFrame.tsx";
import { PIECES } from "./pieces.tsx";

const FRAMES: { lang: Lang; theme: StaffThemeId }[] = [
  { lang: "ar", theme: "sapphire" },
  { lang: "en", theme: "sapphire" },
  { lang: "ar", theme: "onyx" },
  { lang: "en", theme: "onyx" },
];

export function KitPage() {
  const search = new URLSearchParams(useSearch());
  const names = Object.keys(PIECES);
  const asked = search.get("piece") ?? "";
  const piece = names.includes(asked) ? asked : (names[0] ?? "");
  const address = (parameters: Record<string, string>) => `${KIT_PATH}?${new URLSearchParams(parameters)}`;
  const shown = FRAMES.find(
    ({ lang, theme }) => lang === search.get("lang") && theme === search.get("theme"),
  );
  if (shown) return <PieceFrame piece={piece} {...shown} />;
  return (
    <div className={styles.page} lang="en" dir="ltr">
      <h1>UI kit</h1>
      <nav aria-label="Pieces">
        {names.map((name) => (
          <Link key={name} href={address({ piece: name })} aria-current={name === piece ? "page" : undefined}>
            {name}
          </Link>
        ))}
      </nav>
      <main>
        {FRAMES.map((frame) => (
          <iframe
            key={`${piece} ${frame.lang} ${frame.theme}`}
            title={`${piece}, ${frame.lang}, ${frame.theme}`}
            src={address({ piece, ...frame })}
          />
        ))}
      </main>
    </div>
  );
}
