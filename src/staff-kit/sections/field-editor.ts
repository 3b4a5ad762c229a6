// The one text editor of a chart: at most one field is open at a time, and it stands where its text stands.

export type FieldEditor = {
  /** Whether the editor is open on this field. */
  editing: (key: string) => boolean;
  /** Opens it on a field with its present text. Text typed into another field is kept for that field. */
  startEdit: (key: string, value?: string | number | null) => void;
  /** Opens it, or closes it when it is open on this field. */
  toggleEditField: (key: string, value?: string | number | null) => void;
  /** Opens it with a text that is a proposal: nothing is saved yet. */
  fillIn: (key: string, text: string) => void;
  cancelEdit: () => void;
  saveEdit: () => void;
  editVal: string;
  setEditVal: (text: string) => void;
  isSaving: boolean;
  /** What a colleague has written in the open field meanwhile. The next save replaces it. */
  theirs?: string;
};

/** For `InlineInput` and `InlineText`. */
export const inEditor = ({ editVal, setEditVal, saveEdit, cancelEdit, isSaving, theirs }: FieldEditor) => ({
  value: editVal,
  onChange: setEditVal,
  onSave: saveEdit,
  onCancel: cancelEdit,
  busy: isSaving,
  theirs,
});
