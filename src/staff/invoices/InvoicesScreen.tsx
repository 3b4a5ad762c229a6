// All invoices of the clinic, for its owner: what was billed in a period, which invoices need attention, and any patient's
// invoice in one search. A row opens the invoice, where payments are taken too.
import { useState } from "react";
import type { Invoice } from "../../data/records/billing.ts";
import type { Id } from "../../data/records/session.ts";
import { restMovedRows } from "../../kit/moved-rows.ts";
import { useAfterPause } from "../../kit/use-after-pause.ts";
import { usePhoneTier } from "../../kit/use-phone-tier.ts";
import { useShellRouter } from "../../shell/routes/router.ts";
import { ScreenHead } from "../staff-kit/ScreenHead.tsx";
import { noteLeftRow, useLeftState } from "../workspace/use-as-left.ts";
import { useToday } from "../workspace/use-chosen-day.ts";
import { InvoiceDetailDialog } from "./detail/InvoiceDetailDialog.tsx";
import { InvoiceList } from "./InvoiceList.tsx";
import styles from "./InvoicesScreen.module.css";
import { InvoiceTiles } from "./InvoiceTiles.tsx";
import { InvoiceToolbar } from "./InvoiceToolbar.tsx";
import { hasSameSums, type InvoiceRow } from "./invoice-rows.ts";
import { type InvoicePeriod, periodStart } from "./period.ts";
import { useInvoicePage } from "./use-invoice-page.ts";
import { useInvoiceTexts } from "./use-invoice-texts.ts";

const SEARCH_PAUSE_MS = 260;

export function InvoicesScreen() {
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
  const invoices = useInvoicePage({ q, from }, isAttentionOnly);
  const { read, page } = invoices;
  const hasFailed = read.value === undefined && read.failure !== undefined;
  // Somebody who is found may only have no invoice that needs attention.
  const isNobodyFound = q !== "" && invoices.isNothingFound;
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
    if (now === null) invoices.reload();
    if (opened && now && !hasSameSums(opened, now)) invoices.change(now);
  }

  function openPatient(patientId: Id): void {
    if (opened) noteLeftRow(opened.visitId);
    open(null);
    router.push(`/app/profiles/${patientId}`);
  }

  return (
    <section
      ref={restMovedRows}
      className={styles.screen}
      data-screen-label="Invoices"
      data-inv-state={hasFailed ? "error" : !page ? "loading" : page.invoices.length > 0 ? "ready" : "empty"}
    >
      <ScreenHead lede={!isPhone && t.invLede} />
      {/* While another choice is being read, the figures stay, but not the list. */}
      <InvoiceTiles
        figures={hasFailed ? null : invoices.last}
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
      <InvoiceList read={read} page={page} emptyKind={emptyKind} onShowAll={showAll} onOpen={open} />
      {opened && (
        <InvoiceDetailDialog key={opened.visitId} inv={opened} onClose={close} onOpenPatient={openPatient} />
      )}
    </section>
  );
}
