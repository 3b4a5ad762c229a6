/** What a patient reads whose request got no answer. The clinic takes each of these requests only once. */
export const MAY_HAVE_ARRIVED = {
  en: "No answer came, so the clinic may have your request. Send it again to be sure — it won’t count twice.",
  ar: "لم يصل رد من العيادة، وربما استلمت طلبك. أعد الإرسال للتأكد، ولن يتكرر الطلب.",
};
