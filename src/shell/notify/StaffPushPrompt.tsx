// The prompt for the staff. It stands outside their pages, so it sets language and theme itself.
import { useState } from "react";
import { staffThemeTokens } from "../boot/staff-themes.ts";
import { DEFAULT_STAFF_THEME, resolveStaffTheme } from "../boot/theme-mode.ts";
import { useDocIsArabic } from "../boot/use-doc-is-arabic.ts";
import { PushPermissionPrompt } from "./PushPermissionPrompt.tsx";
import { pushPromptCopy } from "./push-prompt-copy.ts";

export function StaffPushPrompt() {
  const isArabic = useDocIsArabic();
  const [theme, setTheme] = useState(DEFAULT_STAFF_THEME);
  const takeTheme = () => setTheme(resolveStaffTheme()?.theme ?? DEFAULT_STAFF_THEME);
  return (
    <div style={staffThemeTokens(theme)}>
      <PushPermissionPrompt surface="staff" strings={pushPromptCopy(isArabic)} onOpenChange={takeTheme} />
    </div>
  );
}
