// For tests: patients whose treatments, discounts, payments and refunds came in no order, and what each account comes to.

export type Account = {
  id: string;
  fullName: string;
  chargedIqd: number;
  paidIqd: number;
  /** What is paid too much on one invoice pays for no other. */
  owedIqd: number;
};

/** Writes a record to a path below /api/staff and answers it. */
type Post = (path: string, body: object) => Promise<{ id: string }>;

const PATIENTS = ["Layla Nasser", "Yusuf Karam", "Dunya Aziz", "Bashar Tawfiq"];
const ENTRIES = 50;

/** The same accounts each time. */
export async function keepAccounts(post: Post): Promise<Account[]> {
  let state = 7;
  const roll = (sides: number) => {
    state = (state * 48_271) % 2_147_483_647;
    return state % sides;
  };

  const accounts = [];
  for (const fullName of PATIENTS) {
    const { id } = await post("/patients", { fullName, sex: "female" });
    const invoices = [];
    for (let count = 0; count < 3; count++) {
      const visit = await post(`/patients/${id}/visits`, { visitType: "follow_up" });
      invoices.push({ visitId: visit.id, totalIqd: 0, paidIqd: 0 });
    }
    accounts.push({ id, fullName, invoices });
  }

  const all = accounts.flatMap(({ id, invoices }) => invoices.map((invoice) => ({ id, invoice })));
  const charge = async ({ invoice }: (typeof all)[number], name: string, iqd: number) => {
    await post(`/visits/${invoice.visitId}/mx`, { kind: "procedure", name, cost: iqd / 1000 });
    invoice.totalIqd += iqd;
  };
  const pay = async (
    { id, invoice }: (typeof all)[number],
    kind: "payment" | "refund",
    amountIqd: number,
  ) => {
    const path = `/patients/${id}/invoices/${invoice.visitId}/payments`;
    await post(path, { kind, amountIqd, method: "cash" });
    invoice.paidIqd += kind === "refund" ? -amountIqd : amountIqd;
  };
  for (const one of all) await charge(one, "Filling", 40_000 + roll(60_000));
  for (let count = 0; count < ENTRIES; count++) {
    const one = all[roll(all.length)] as (typeof all)[number];
    const { paidIqd } = one.invoice;
    const what = roll(4);
    if (what === 0) await charge(one, "Discount", -1 - roll(9_999));
    else if (what === 1 && paidIqd > 0) await pay(one, "refund", 1 + roll(paidIqd));
    else await pay(one, "payment", 1 + roll(40_000));
  }

  return accounts.map(({ id, fullName, invoices }) => ({
    id,
    fullName,
    chargedIqd: sum(invoices.map(({ totalIqd }) => totalIqd)),
    paidIqd: sum(invoices.map(({ paidIqd }) => paidIqd)),
    owedIqd: sum(invoices.map(({ totalIqd, paidIqd }) => Math.max(0, totalIqd - paidIqd))),
  }));
}

export const sum = (amounts: number[]): number => amounts.reduce((total, amount) => total + amount, 0);
