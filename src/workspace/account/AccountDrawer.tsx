import type { Role } from "../../data/records/session.ts";
import type { ScreenKey } from "../screens/screen-table.ts";
import type { OwnPhoto } from "./use-own-photo.ts";

type AccountDrawerProps = {
  onClose: () => void;
  /** Also closes the drawer. */
  goTo: (screen: ScreenKey) => void;
  switchLens: (role: Role) => void;
  photo: OwnPhoto;
};

/** Open while it is mounted. */
export const AccountDrawer = (_: AccountDrawerProps) => null;
