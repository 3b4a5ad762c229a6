// Stands around every staff page and stays as it is while a person goes from one to another. It decides whether he may
// enter; behind it the workspace begins.
import {
  type ComponentType,
  type ReactNode,
  useCallback,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { isLeaving } from "../../data/tables/leaving.ts";
import { armIntroClientSide } from "../../shell/boot/intro-flag.ts";
import { LaunchIntro } from "../../shell/boot/LaunchIntro.ts";
import { type Lang, resolveShellLang } from "../../shell/boot/language.ts";
import { ShellBootSplash } from "../../shell/boot/ShellBootPlaceholder.ts";
import { applyStaffThemeDefault } from "../../shell/boot/theme-mode.ts";
import { useShellRouter } from "../../shell/routes/router.ts";
import { loadTexts } from "../dictionary/dictionary.ts";
import { GlyphProvider } from "../glyphs/GlyphProvider.tsx";
import { StaffShellLayout } from "../layout/StaffShellLayout.tsx";
import { StaffProvider } from "../staff-context.tsx";
import { passStaffGate, signedInPerson } from "./staff-gate.ts";

export type GateState = "checking" | "enter" | "enter-undetermined" | "leaving";

// They come with the page's code: a page that is here opens also when the network is gone by then.
void loadTexts(resolveShellLang("staff"));

type ShellStaffGateProps = { layout?: ComponentType<{ children: ReactNode }>; children: ReactNode };

export function ShellStaffGate({ layout: Layout = StaffShellLayout, children }: ShellStaffGateProps) {
  const router = useShellRouter();
  const [gate, setGate] = useState<GateState>("checking");
  const [lang, setLang] = useState<Lang>("ar");

  useLayoutEffect(() => {
    applyStaffThemeDefault();
    armIntroClientSide();
  }, []);

  const isHere = useRef(false);
  const openGate = useCallback(async () => {
    setGate("checking");
    const first = resolveShellLang("staff");
    const [outcome] = await Promise.all([passStaffGate(), loadTexts(first)]);
    // whoever has gone elsewhere meanwhile stays there
    if (!isHere.current) return;
    setLang(first);
    setGate(outcome.state);
    if (outcome.state === "leaving") router.replace(outcome.to);
  }, [router]);

  useEffect(() => {
    isHere.current = true;
    void openGate();
    return () => {
      isHere.current = false;
    };
  }, [openGate]);

  const isIn = gate === "enter" || gate === "enter-undetermined";
  // With another tab he may have signed out meanwhile, and somebody else in: nothing of his may stay on the screen.
  useEffect(() => {
    if (!isIn) return;
    const person = signedInPerson();
    const look = () => {
      if (!document.hidden && !isLeaving() && signedInPerson() !== person) void openGate();
    };
    window.addEventListener("focus", look);
    document.addEventListener("visibilitychange", look);
    return () => {
      window.removeEventListener("focus", look);
      document.removeEventListener("visibilitychange", look);
    };
  }, [isIn, openGate]);

  return (
    <>
      <LaunchIntro ready={gate !== "checking"} />
      {isIn ? (
        <div data-shell-gate={gate} style={{ display: "contents" }}>
          <StaffProvider initialLang={lang}>
            <GlyphProvider>
              <Layout>{children}</Layout>
            </GlyphProvider>
          </StaffProvider>
        </div>
      ) : (
        <ShellBootSplash gate={gate} />
      )}
    </>
  );
}
