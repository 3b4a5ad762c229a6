// The texts of the operator's console, which no other screen loads.
import { operatorConsole as ar } from "../workspace/dictionary/ar/operator-console.ts";
import { operatorConsole as en } from "../workspace/dictionary/en/operator-console.ts";
import { useStaff } from "../workspace/staff-context.tsx";

const TEXTS = { en, ar };

export const useConsoleTexts = (): typeof en => TEXTS[useStaff().lang];
