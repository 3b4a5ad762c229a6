// In place of a screen that the app doesn't have yet.
import { useStaff } from "../staff-context.tsx";

export function ComingScreen() {
  const { isAr } = useStaff();
  return <p>{isAr ? "هذه الشاشة لم تُبنَ بعد." : "This screen is not there yet."}</p>;
}
