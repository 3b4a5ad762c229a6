// Stands around every staff page, and keeps its state while the person goes from one to another. It checks whether they
// may see the staff pages, and then shows the workspace.
import { type ComponentType, type ReactNode, useEffect, useLayoutEffect, useState } from "react";
import { forgetRebookHandoffs } from "../../../data/rebook-handoff.ts";
import { withinTime } from "../../../data/requests/within-time.ts";
import { armIntroClientSide } from "../../../shell/boot/intro-flag.ts";
import { keepDataAtStart } from "../../../shell/boot/keep-data.ts";
import { LaunchIntro } from "../../../shell/boot/LaunchIntro.ts";
import { resolveShellLang } from "../../../shell/boot/language.ts";
import { ShellBootSplash } from "../../../shell/boot/ShellBootPlaceholder.ts";
import { applyStaffThemeDefault } from "../../../shell/boot/theme-mode.ts";
import { useShellRouter } from "../../../shell/routes/router.ts";
import { loadFrameTexts, STR } from "../dictionary/dictionary.ts";
import { GlyphProvider } from "../glyphs/GlyphProvider.tsx";
import { StaffShellLayout } from "../layout/StaffShellLayout.tsx";
import { StaffWorkspaceUnavailable } from "../layout/StaffWorkspaceUnavailable.tsx";
import { keptPalette, StaffProvider } from "../staff-context.tsx";
import { SIGNED_OUT, usePersonHere } from "./person-here.ts";
import { type GateOutcome, passStaffGate } from "./staff-gate.ts";

type GateState = "checking" | "enter" | "enter-undetermined" | "leaving";

const TEXTS_LIMIT_MS = 15_000;

// The texts load together with the page's code, so that the page opens even if the network is gone by then.
void loadFrameTexts(resolveShellLang("staff"));

type GateProps = { layout?: ComponentType<{ children: ReactNode }>; children: ReactNode };

export function ShellStaffGate(props: GateProps) {
  const person = usePersonHere();
  useEffect(keepDataAtStart, []);
  if (person === SIGNED_OUT) return <ShellBootSplash gate="leaving" />;
  // The key removes everything on the screen when another person has signed in.
  return <PersonsGate key={person} {...props} />;
}

function PersonsGate({ layout: Layout = StaffShellLayout, children }: GateProps) {
  const router = useShellRouter();
  const [gate, setGate] = useState<GateState>("checking");
  const [lang] = useState(() => resolveShellLang("staff"));

  useLayoutEffect(() => {
    applyStaffThemeDefault();
    armIntroClientSide();
  }, []);

  // Whichever way the person's stay ends: they sign out, their session runs out, or somebody else signs in.
  useEffect(() => forgetRebookHandoffs, []);

  useEffect(() => {
    let isHere = true;
    const texts = withinTime(loadFrameTexts(lang), TEXTS_LIMIT_MS).catch(() => {});
    const follow = async (asked: Promise<GateOutcome>) => {
      const outcome = await asked;
      if (outcome.state !== "leaving") await texts;
      // the person has gone to another page meanwhile
      if (!isHere) return;
      setGate(outcome.state);
      if (outcome.state === "enter-undetermined" && outcome.last) void follow(outcome.last);
      if (outcome.state !== "leaving") return;
      if (outcome.freshPage) location.replace(outcome.to);
      else router.replace(outcome.to);
    };
    void follow(passStaffGate());
    return () => {
      isHere = false;
    };
  }, [lang, router]);

  return (
    <>
      <LaunchIntro ready={gate !== "checking"} />
      {gate === "enter" || gate === "enter-undetermined" ? (
        <div data-shell-gate={gate} style={{ display: "contents" }}>
          {STR[lang] ? (
            <StaffProvider initialLang={lang}>
              <GlyphProvider>
                <Layout>{children}</Layout>
              </GlyphProvider>
            </StaffProvider>
          ) : (
            <StaffWorkspaceUnavailable
              reason="offline"
              palette={keptPalette()}
              lang={lang}
              isAr={lang === "ar"}
            />
          )}
        </div>
      ) : (
        <ShellBootSplash gate={gate} />
      )}
    </>
  );
}
