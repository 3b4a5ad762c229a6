// The platform's operator can sit in a clinic's seat for a while. Whether he does is asked on every change of page.

export type OperatorSwitch = {
  active: boolean;
  seatName?: string;
  role?: string;
  clinicName?: string;
  expiresAt?: string;
};

/** Null until known. */
export function useOperatorSwitch(_path: string): OperatorSwitch | null {
  return null;
}
