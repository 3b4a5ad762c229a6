// What comes by itself over the home: the question for consent, the offer of push, and the invitation to install the app.
import { useState } from "react";
import { PushPermissionPrompt } from "../../shell/notify/PushPermissionPrompt.tsx";
import { pushPromptCopy } from "../../shell/notify/push-prompt-copy.ts";
import { ConsentGate } from "../../shell/services/ConsentGate.tsx";

export function HomeExtras({ isAr }: { isAr: boolean }) {
  const [, setPushPromptOpen] = useState(false);
  return (
    <>
      <ConsentGate kind="patient" />
      <PushPermissionPrompt
        surface="portal"
        strings={pushPromptCopy(isAr, "portal")}
        onOpenChange={setPushPromptOpen}
      />
    </>
  );
}
