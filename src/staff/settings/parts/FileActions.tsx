// The buttons that store, replace and remove one of the clinic's files. Who may not do that reads why.
import { type ReactNode, useRef, useState } from "react";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import styles from "./FileActions.module.css";
import notes from "./notes.module.css";

type FileActionsProps = {
  /** Begins the names by which the parts are found, as in "data-clinic-logo-upload". */
  name: "clinic-logo" | "invoice-template";
  texts: { upload: string; replace: string; remove: string; readOnly: string };
  /** The types and endings that may be chosen. */
  accept: string;
  canEdit: boolean;
  hasFile: boolean;
  busy: boolean;
  onUpload: (file: File) => void;
  /** Done when the answer is there. */
  onRemove: () => Promise<unknown>;
  /** Further buttons, for everybody. */
  children?: ReactNode;
};

export function FileActions(props: FileActionsProps) {
  const { name, texts, accept, canEdit, hasFile, busy, onUpload, onRemove, children } = props;
  const input = useRef<HTMLInputElement>(null);
  const [isRemoving, setRemoving] = useState(false);
  // The button that removed the file is gone with it.
  const uploadButton = useFocusBack(hasFile || isRemoving);
  const remove = () => {
    setRemoving(true);
    void onRemove().finally(() => setRemoving(false));
  };
  const mark = (part: string) => ({ [`data-${name}-${part}`]: "" });
  return (
    <div className={styles.actions}>
      {children}
      {canEdit && (
        <>
          <input
            ref={input}
            type="file"
            hidden
            accept={accept}
            onChange={({ target }) => {
              const file = target.files?.[0];
              // Otherwise the same file could not be chosen again.
              target.value = "";
              if (file) onUpload(file);
            }}
            {...mark("file")}
          />
          <button
            ref={uploadButton}
            type="button"
            data-btn="back"
            disabled={busy}
            onClick={() => input.current?.click()}
            {...mark("upload")}
          >
            {hasFile ? texts.replace : texts.upload}
          </button>
          {hasFile && (
            <button type="button" data-btn="danger" disabled={busy} onClick={remove} {...mark("remove")}>
              {texts.remove}
            </button>
          )}
        </>
      )}
      {!canEdit && (
        <p className={notes.readOnly} role="note" {...mark("readonly")}>
          {texts.readOnly}
        </p>
      )}
    </div>
  );
}
