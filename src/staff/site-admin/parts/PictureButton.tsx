// A button that lets somebody choose a picture from the device.
import { type ReactNode, useRef } from "react";
import { SITE_IMAGE_TYPES } from "../../../data/tables/upload-limits.ts";
import type { Marks } from "../../../kit/marks.ts";
import { Spinner } from "../../../kit/Spinner.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useSiteTexts } from "./use-site-texts.ts";

type PictureButtonProps = Marks & {
  children: ReactNode;
  isUploading: boolean;
  disabled?: boolean;
  /** Several can be chosen at once. */
  multiple?: boolean;
  /** Called for each file, in their order. */
  onChoose: (file: File) => void;
};

export function PictureButton(props: PictureButtonProps) {
  const { children, isUploading, disabled, multiple, onChoose, ...marks } = props;
  const { isAr } = useStaff();
  const t = useSiteTexts();
  const input = useRef<HTMLInputElement>(null);
  return (
    <>
      <input
        ref={input}
        type="file"
        hidden
        accept={SITE_IMAGE_TYPES.join()}
        multiple={multiple}
        onChange={({ target }) => {
          const files = [...(target.files ?? [])];
          // Otherwise the same file could not be chosen again.
          target.value = "";
          for (const file of files) onChoose(file);
        }}
      />
      <button
        type="button"
        data-btn="back"
        // A `disabled` button would lose the focus while its picture is uploaded.
        aria-disabled={isUploading || disabled}
        aria-busy={isUploading}
        onClick={() => isUploading || disabled || input.current?.click()}
        {...marks}
      >
        {isUploading && (
          <span aria-hidden="true">
            <Spinner isAr={isAr} size={18} />
          </span>
        )}
        {isUploading ? t.webUploading : children}
      </button>
    </>
  );
}
