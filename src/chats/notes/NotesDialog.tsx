// All notes of the clinic. Their authors can pin and delete them; everybody else can hide them from their own screens.
type NotesDialogProps = { onClose: () => void };

export function NotesDialog(_props: NotesDialogProps) {
  return null;
}
