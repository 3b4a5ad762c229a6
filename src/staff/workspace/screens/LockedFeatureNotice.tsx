// Somebody who asked for a locked feature is sent to a screen of their own, with the feature's name in the parameter
// `locked`. A notice above that screen says why. Few people ever see it, so it loads only for them.

import { useState } from "react";
import { useSearch } from "wouter";
import { useLatePart } from "../../../shell/boot/use-late-part.ts";
import type { Lock, LockedFeature } from "./LockedFeature.tsx";
import type { Viewer } from "./screen-table.ts";
import { useViewer } from "./use-viewer.ts";

function lockOf(feature: string | null, viewer: Viewer): Lock | null {
  if (feature === "website" && viewer.isReceptionistView && !viewer.isSiteEditor) return "grant";
  return feature === "superadmin" && !viewer.isOperator ? "platform-owner" : null;
}

/** Reads the address only when it is mounted, so it needs a key that changes with the path. */
export function LockedFeatureNotice() {
  const search = useSearch();
  const [feature, setFeature] = useState(() => new URLSearchParams(search).get("locked"));
  const lock = lockOf(feature, useViewer());
  return lock && <LateNotice lock={lock} onClose={() => setFeature(null)} />;
}

const load = async () => (await import("./LockedFeature.tsx")).LockedFeature;

function LateNotice(props: Parameters<typeof LockedFeature>[0]) {
  const Notice = useLatePart(load, true, () => {});
  return Notice && <Notice {...props} />;
}
