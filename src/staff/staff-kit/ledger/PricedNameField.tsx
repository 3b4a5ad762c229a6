// The name of a drug or material on a bill. The clinic's price list is offered by its first letters; anything else can be
// typed as well, so Enter takes an offer only after somebody has marked it.
import { type ComponentProps, type KeyboardEvent, useId, useRef, useState } from "react";
import type { BillableItem } from "../../../data/records/billing.ts";
import { fmtIqd } from "../../../data/tables/money.ts";
import { joinParts } from "../../../kit/join-parts.tsx";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./PricedNameField.module.css";
import { offersFor, type PriceOffer } from "./price-offers.ts";

const OFFERS = { en: "Price list", ar: "قائمة الأسعار" };

type PricedNameFieldProps = Omit<ComponentProps<"input">, "onChange" | "value"> & {
  prices: BillableItem[];
  value: string;
  /**
   * Called for typing only. A picked offer goes to `onPick` alone, so the caller has to put its
   * name into `value` there.
   */
  onChange: (text: string) => void;
  onPick: (offer: PriceOffer) => void;
};

/**
 * No offer has this index, so `offers[NONE]` is undefined: nothing is announced as active and
 * Enter picks nothing.
 */
const NONE = -1;

/**
 * Used as a ref, which React also calls with null when the mark moves on. It stands outside the
 * component to stay the same function, so an offer is scrolled to when it becomes marked and not
 * on each render.
 */
const showMarked = (option: HTMLElement | null) => option?.scrollIntoView({ block: "nearest" });

export function PricedNameField(props: PricedNameFieldProps) {
  const { prices, value, onChange, onPick, onKeyDown, ...input } = props;
  const { t, lang, isAr } = useStaff();
  const listId = useId();
  const field = useRef<HTMLInputElement>(null);
  const [isOpen, setOpen] = useState(false);
  const [marked, mark] = useState(NONE);
  // Worked out anew from the text on each render. It can be empty while `isOpen` is true, so the
  // list itself goes by `isShown`.
  const offers = isOpen ? offersFor(value, prices, isAr) : [];
  const isShown = offers.length > 0;
  const optionId = (index: number) => `${listId}-${index}`;

  // The mark is an index into the offers of the moment. It is dropped on each opening, closing and
  // typed letter, or it would point at a different offer after the list has changed.
  function open(isOpen: boolean): void {
    setOpen(isOpen);
    mark(NONE);
  }

  function pick(offer: PriceOffer): void {
    open(false);
    onPick(offer);
  }

  // Keys that are used here never reach the caller's `onKeyDown`; the others are handed on, such
  // as an Enter with nothing marked.
  function press(event: KeyboardEvent<HTMLInputElement>) {
    const offer = offers[marked];
    // Only opens the list. The first offer is marked by the next press, unless typing has opened
    // the list already.
    if (event.key === "ArrowDown" && !isOpen) setOpen(true);
    else if (event.key === "ArrowDown") mark(Math.min(marked + 1, offers.length - 1));
    else if (event.key === "ArrowUp" && isShown) mark(Math.max(marked - 1, NONE));
    else if (event.key === "Enter" && offer && !event.nativeEvent.isComposing) pick(offer);
    else return onKeyDown?.(event);
    // Keeps the arrows from moving the caret and a picking Enter from submitting a form.
    event.preventDefault();
  }

  return (
    <>
      <input
        {...input}
        ref={field}
        role="combobox"
        aria-expanded={isShown}
        aria-autocomplete="list"
        aria-controls={listId}
        aria-activedescendant={offers[marked] && optionId(marked)}
        autoComplete="off"
        value={value}
        onChange={(event) => {
          onChange(event.target.value);
          open(true);
        }}
        onKeyDown={press}
      />
      {isShown && (
        <Layer
          kind="popover"
          role="listbox"
          id={listId}
          aria-label={OFFERS[lang]}
          anchor={field}
          takesFocus={false}
          onClose={() => open(false)}
          className={styles.offers}
        >
          {/* biome-ignore lint/a11y/noStaticElementInteractions: whoever scrolls or presses here stays in the field */}
          <div className={styles.list} onMouseDown={(event) => event.preventDefault()}>
            {offers.map((offer, index) => (
              <button
                key={offer.id}
                ref={index === marked ? showMarked : undefined}
                type="button"
                role="option"
                tabIndex={-1}
                id={optionId(index)}
                aria-selected={index === marked}
                className={styles.offer}
                onClick={() => pick(offer)}
              >
                <span {...AUTO_DIR}>{offer.name}</span>
                <small>
                  {joinParts([
                    offer.priceIqd === null ? t.billCatalogPriceUnset : fmtIqd(offer.priceIqd, isAr),
                    offer.unit,
                  ])}
                </small>
              </button>
            ))}
          </div>
        </Layer>
      )}
    </>
  );
}
