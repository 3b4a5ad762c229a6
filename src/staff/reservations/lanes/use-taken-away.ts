// While somebody types in a card's form, a colleague may deal with that booking. The next card then stands in its place, so
// people are told before they go on there.
import { type InputEvent, useEffect, useRef } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

const COPY = {
  en: (name: string) => `The booking of ${name} has been dealt with or canceled in the meantime`,
  ar: (name: string) => `تمت معالجة حجز «${name}» أو إلغاؤه في هذه الأثناء`,
};

/** `bookings`: those that have a card. The answer belongs on the element around the cards. */
export function useTakenAway(bookings: Reservation[]) {
  const { lang, isAr, showFailure } = useStaff();
  const typingFor = useRef<Reservation>(null);
  useEffect(() => {
    const booking = typingFor.current;
    if (!booking || bookings.some(({ id }) => id === booking.id)) return;
    typingFor.current = null;
    showFailure(COPY[lang](inLanguage(booking.name, booking.nameAr, isAr)));
  }, [bookings, lang, isAr, showFailure]);
  const endTyping = () => {
    typingFor.current = null;
  };
  return {
    onInput: ({ target }: InputEvent<Element>) => {
      const card = (target as Element).closest<HTMLElement>("[data-res-id]");
      typingFor.current = bookings.find(({ id }) => id === card?.dataset.resId) ?? null;
    },
    /** Not called for what React removes. */
    onBlurCapture: endTyping,
    /** Whoever presses a button deals with the booking themselves. On some phones the focus stays in the field then. */
    onClickCapture: endTyping,
  };
}
