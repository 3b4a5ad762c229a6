// Dialogs that stand on the page itself, not in a screen: a sign-out leaves the screen that started it.
import styles from "./page-dialog.module.css";

export type Part = { title: string; text?: string };
type Button = { value: string; label: string; look: string };

/** Answers the value of the button pressed, or an empty text after Escape. */
export function ask(parts: Part[], buttons: Button[]): Promise<string> {
  const dialog = open(parts, buttons);
  return new Promise((resolve) => {
    dialog.addEventListener("close", () => {
      dialog.remove();
      resolve(dialog.returnValue);
    });
  });
}

/** Keeps people from working on the page until the returned function is called. */
export function cover(title: string): () => void {
  const dialog = open([{ title }], []);
  dialog.setAttribute("closedby", "none");
  return () => dialog.remove();
}

/** It has the name of the first part, and the focus on the first button. */
function open(parts: Part[], buttons: Button[]): HTMLDialogElement {
  const dialog = element("dialog", { className: styles.dialog ?? "" });
  const said = parts.flatMap(({ title, text }, place) => [
    element(place === 0 ? "h2" : "h3", { textContent: title }),
    ...(text ? [element("p", { textContent: text })] : []),
  ]);
  const text = element("div", { id: "page-dialog-text", className: styles.said ?? "" });
  text.append(...said);
  dialog.setAttribute("aria-label", parts[0]?.title ?? "");
  dialog.setAttribute("aria-describedby", text.id);
  const choices = buttons.map(({ value, label, look }, place) => {
    const button = element("button", { value, textContent: label, autofocus: place === 0 });
    button.dataset.btn = look;
    return button;
  });
  const form = element("form", { method: "dialog" });
  form.append(text, ...choices);
  dialog.append(form);
  // The staff app has the colours and fonts of its theme on its root, and this stands beside that.
  dialog.style.cssText = document.querySelector<HTMLElement>("[data-app-root]")?.style.cssText ?? "";
  // The portal gives the clinic's colours to all that stands in it.
  (document.querySelector("[data-surface=portal]") ?? document.body).append(dialog);
  dialog.showModal();
  return dialog;
}

function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  properties: Partial<HTMLElementTagNameMap[Tag]>,
): HTMLElementTagNameMap[Tag] {
  return Object.assign(document.createElement(tag), properties);
}
