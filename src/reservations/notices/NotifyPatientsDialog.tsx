// Sends a short message to one patient's app, or to all of them.

type NotifyPatientsDialogProps = { onClose: () => void };

export function NotifyPatientsDialog(_props: NotifyPatientsDialogProps) {
  return null;
}
