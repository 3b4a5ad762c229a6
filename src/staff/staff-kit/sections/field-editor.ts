// The text editor of a patient's file. Each field is edited where its text stands, and saved when somebody leaves it.

export type FieldEditor = {
  /** Whether this field is an editor now: somebody works in it, or it has something to say. */
  editing: (key: string) => boolean;
  /** The fields that were left with a text that isn't saved. */
  unsaved: readonly string[];
  startEdit: (key: string) => void;
  /** Opens the field, or closes it like "Cancel". */
  toggleEditField: (key: string) => void;
  /** Opens the field with a proposal. It is saved only by "Save", unless somebody changes it. */
  fillIn: (key: string, text: string) => void;
  /** For a field that is gone with its record. */
  forget: (key: string) => void;
  /** What its editor shows and does. */
  field: (key: string) => EditedField;
};

/** Of `InlineInput` and `InlineText`. */
export type EditedField = {
  name: string;
  value: string;
  busy: boolean;
  /** Somebody has just opened it. */
  autoFocus: boolean;
  notice?: FieldNotice;
  onChange: (text: string) => void;
  onSave: () => void;
  onCancel: () => void;
  onFocus: () => void;
  /**
   * The focus has gone elsewhere, or the field has gone with what it stood in. `hasRead`: the focus was in the field when it
   * gave its notice.
   */
  onLeave: (hasRead: boolean) => void;
};

/** What somebody has to know who left the field, or is about to save it again. */
export type FieldNotice =
  | { kind: "unsaved"; why: string }
  /** The text can't be kept, and the field shows the stored one again. */
  | { kind: "refused"; why: string }
  /** A colleague was faster, and nothing was saved. The next save replaces their text. */
  | { kind: "theirs"; text: string }
  /** A colleague was faster, and both texts are saved. */
  | { kind: "both" };
