// The buttons that store, replace and remove one of the clinic's files. Who may not do that reads why.
import { type ReactNode, useRef } from "react";
import { useFocusBack } from "../../kit/use-focus-back.ts";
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
  onRemove: () => void;
  /** Further buttons, for everybody. */
  children?: ReactNode;
};

export function FileActions(props: FileActionsProps) {
  const { name, texts, accept, canEdit, hasFile, busy, onUpload, onRemove, children } = props;
  const input = useRef<HTMLInputElement>(null);
  // After a removal its own button is gone. Until then it gets the focus back by itself.
  const uploadButton = useFocusBack(hasFile || busy);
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
            data-btn="solid"
            disabled={busy}
            onClick={() => input.current?.click()}
            {...mark("upload")}
          >
            {hasFile ? texts.replace : texts.upload}
          </button>
          {hasFile && (
            <button type="button" data-btn="danger" disabled={busy} onClick={onRemove} {...mark("remove")}>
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
