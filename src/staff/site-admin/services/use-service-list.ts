// The list of services. Before a form is saved, its minutes and its price are looked at: somebody may have mistyped them.
import { useDinarPrice } from "../../staff-kit/ledger/use-dinar-price.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import type { OnDirtyChange } from "../parts/unsaved.ts";
import { useContentList } from "../parts/use-content-list.ts";
import { SERVICES } from "./service-kind.ts";

const COPY = {
  en: { wholeMinutes: "Type whole minutes, such as 45." },
  ar: { wholeMinutes: "اكتب المدة بالدقائق ومن دون كسور، مثل ٤٥." },
};

export type ServiceList = ReturnType<typeof useServiceList>;

export function useServiceList(onDirtyChange?: OnDirtyChange) {
  const { lang, showFailure } = useStaff();
  const list = useContentList(SERVICES, onDirtyChange);
  const { edited, added, items } = list;
  /** One form is open at a time. */
  const form = edited ?? added;
  const price = useDinarPrice({
    id: edited?.id,
    typed: form?.draft.priceIqd ?? "",
    stored: items.find(({ id }) => id === edited?.id)?.priceIqd,
    change: (priceIqd) => form?.change({ priceIqd }),
    save: edited ? list.save : list.create,
  });

  async function save(): Promise<void> {
    if (!Number.isInteger(Number(form?.draft.mins))) showFailure(COPY[lang].wholeMinutes);
    else await price.save();
  }

  return { ...list, save, create: save, question: price.question };
}
