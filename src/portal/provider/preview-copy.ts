/** What an operator reads who presses something in a preview that only the patient may do. */
export const ONLY_PREVIEW = {
  en: "This is only a preview. Nothing was sent to the clinic.",
  ar: "هذه معاينة فقط، ولم يُرسَل شيء إلى العيادة.",
};
