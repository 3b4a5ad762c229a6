// The texts of the brand as one form. It stays when somebody leaves the screen, and only what they changed is sent.
import { useEffect } from "react";
import { patchSiteBrand } from "../../../data/api/site-content.ts";
import { changesSince, isSame } from "../../../data/is-same.ts";
import type { SiteBrand } from "../../../data/records/site.ts";
import { statusOf } from "../../../data/requests/request-errors.ts";
import { withSeen } from "../../../data/seen.ts";
import { asSiteLink } from "../../../data/tables/site-link.ts";
import { changedIn, knownIn, useEdits } from "../../staff-kit/sections/use-edits.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { noteRevised } from "../parts/site-reads.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import { useWhyNotSaved } from "../parts/use-why-not-saved.ts";
import { type BrandForm, formOf } from "./brand-fields.ts";

const FORM = "brand";

export function useBrandForm(stored: SiteBrand, brand: Read<SiteBrand>) {
  const { showToast, refreshSession } = useStaff();
  const whyNotSaved = useWhyNotSaved();
  const t = useSiteTexts();
  const edits = useEdits<BrandForm>(FORM);
  const { open, forget } = edits;
  const known = formOf(stored);
  const fields: BrandForm = { ...known, ...(open && changedIn(open)) };
  const isDirty = !isSame(fields, known);

  // Typed back, or stored by an attempt whose answer was lost.
  const isDone = open !== null && !isDirty && !edits.busy;
  useEffect(() => {
    if (isDone) forget(FORM);
  }, [isDone, forget]);

  function change(changes: Partial<BrandForm>): void {
    edits.start(FORM, known);
    edits.type(changes);
  }

  async function save(): Promise<void> {
    if (!open || edits.busy) return;
    const seen = knownIn(open);
    const changes = changesSince(seen, withLinks(open.fields));
    let mayEdit = true;
    const isSaved = await edits.save(
      async () => {
        const saved = await patchSiteBrand(withSeen(changes, seen));
        brand.change((before) => saved ?? { ...before, ...changes });
      },
      (error) => {
        mayEdit = statusOf(error) !== 403;
        return whyNotSaved(error);
      },
    );
    // The name and the city are also those of the app's header. Whoever has lost the right to edit would lose the screen too,
    // with what they typed.
    if (mayEdit) void refreshSession();
    // Perhaps only the answer was lost, or a colleague has changed more.
    if (!isSaved) return void brand.reload();
    edits.saved(FORM, open.fields);
    showToast(t.webSaved);
    noteRevised("brand");
  }

  return { fields, change, isDirty, isSaving: edits.busy, save, discard: () => forget(FORM) };
}

/** As they are stored: a link that is typed without `https://` gets it. */
const withLinks = ({ socials, mapUrl, ...texts }: BrandForm): BrandForm => ({
  ...texts,
  mapUrl: asSiteLink(mapUrl),
  socials: Object.fromEntries(Object.entries(socials).map(([site, link]) => [site, asSiteLink(link)])),
});
