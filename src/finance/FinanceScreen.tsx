export { ComingScreen as FinanceScreen } from "../workspace/screens/ComingScreen.tsx";
