// All invoices of the clinic, for its owner: what was billed in a period, which invoices need attention, and any patient's
// invoice in one search. A row opens the invoice, where payments are taken too.
import { useMemo, useState } from "react";
import type { Invoice } from "../../data/records/billing.ts";
import type { Id } from "../../data/records/session.ts";
import { useAfterPause } from "../../kit/use-after-pause.ts";
import { usePhoneTier } from "../../kit/use-phone-tier.ts";
import { useShellRouter } from "../../shell/routes/router.ts";
import { ScreenHead } from "../staff-kit/ScreenHead.tsx";
import { useRead } from "../workspace/reads/use-read.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { noteLeftRow, useLeftState } from "../workspace/use-as-left.ts";
import { useToday } from "../workspace/use-chosen-day.ts";
import { InvoiceDetailDialog } from "./detail/InvoiceDetailDialog.tsx";
import { InvoiceList } from "./InvoiceList.tsx";
import styles from "./InvoicesScreen.module.css";
import { InvoiceTiles } from "./InvoiceTiles.tsx";
import { InvoiceToolbar } from "./InvoiceToolbar.tsx";
import {
  hasSameSums,
  type InvoiceRow,
  loadInvoicePage,
  needsAttention,
  summariseInvoiceRows,
  summaryOfPage,
  withSums,
} from "./invoice-rows.ts";
import { type InvoicePeriod, periodStart } from "./period.ts";
import { useInvoiceTexts } from "./use-invoice-texts.ts";

const SEARCH_PAUSE_MS = 260;

export function InvoicesScreen() {
  const { lang, isAr } = useStaff();
  const t = useInvoiceTexts();
  const { isPhone } = usePhoneTier();
  const router = useShellRouter();
  const [chosenPeriod, setPeriod] = useLeftState<InvoicePeriod>("invoices:period", "month");
  const [search, setSearch] = useLeftState("invoices:search", "");
  const [isAttentionOnly, setAttentionOnly] = useLeftState("invoices:attention", false);
  const [opened, open] = useState<InvoiceRow | null>(null);
  const q = useAfterPause(search.trim(), SEARCH_PAUSE_MS);
  // A search finds an invoice whenever it was made.
  const period = q ? "all" : chosenPeriod;
  const from = periodStart(period, useToday());
  const read = useRead(`clinic invoices ${lang} ${from} ${q}`, () => loadInvoicePage({ q, from }, isAr));

  const hasFailed = read.value === undefined && read.failure !== undefined;
  const page = hasFailed ? undefined : read.last;
  const chosen = useMemo(
    () => (isAttentionOnly ? page?.invoices.filter(needsAttention) : page?.invoices),
    [page, isAttentionOnly],
  );
  // While another choice is being read, the figures stay, but not the list.
  const rows = read.value && chosen;
  const figures = page && chosen && (isAttentionOnly ? summariseInvoiceRows(chosen) : summaryOfPage(page));
  // Somebody who is found may only have no invoice that needs attention.
  const isNobodyFound = q !== "" && page?.invoices.length === 0;
  const emptyKind = isNobodyFound
    ? "search"
    : isAttentionOnly
      ? "attention"
      : period === "all"
        ? "all"
        : "period";
  const periodLabels = {
    today: t.invPerToday,
    week: t.invPerWeek,
    month: t.invPerMonth,
    all: t.invPerAll,
  };

  function showAll(): void {
    setSearch("");
    setAttentionOnly(false);
  }

  /** `now` is the invoice as the dialog showed it last, null if it no longer exists. */
  function close(now: Invoice | null | undefined): void {
    open(null);
    if (now === null) void read.reload();
    if (opened && now && !hasSameSums(opened, now)) read.change((page) => withSums(page, now));
  }

  function openPatient(patientId: Id): void {
    if (opened) noteLeftRow(opened.visitId);
    open(null);
    router.push(`/app/profiles/${patientId}`);
  }

  return (
    <section
      className={styles.screen}
      data-screen-label="Invoices"
      data-inv-state={hasFailed ? "error" : !rows ? "loading" : rows.length > 0 ? "ready" : "empty"}
    >
      <ScreenHead lede={!isPhone && t.invLede} />
      <InvoiceTiles
        figures={hasFailed ? null : figures}
        isBehind={read.isLoading}
        periodLabel={periodLabels[period]}
        isAttentionOnly={isAttentionOnly}
        onAttentionOnly={setAttentionOnly}
      />
      <InvoiceToolbar
        period={period}
        labels={periodLabels}
        onPeriod={setPeriod}
        isSearched={q !== ""}
        search={search}
        onSearch={setSearch}
      />
      <InvoiceList read={read} rows={rows} emptyKind={emptyKind} onShowAll={showAll} onOpen={open} />
      {opened && (
        <InvoiceDetailDialog key={opened.visitId} inv={opened} onClose={close} onOpenPatient={openPatient} />
      )}
    </section>
  );
}
