// Opens a small form that stands near it, and has the focus again when the form closes.
import type { ButtonHTMLAttributes } from "react";
import { useFocusBack } from "../../../kit/use-focus-back.ts";

type FormButtonProps = ButtonHTMLAttributes<HTMLButtonElement> & {
  isOpen: boolean;
  [mark: `data-${string}`]: unknown;
};

export function FormButton({ isOpen, ...button }: FormButtonProps) {
  const element = useFocusBack(isOpen);
  return <button type="button" ref={element} aria-expanded={isOpen} {...button} />;
}
