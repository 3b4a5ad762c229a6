// What the card knows of the clinic's template, and everything that people do with it.
import { useCallback, useEffect, useState } from "react";
import {
  InvoiceTemplateError,
  type InvoiceTemplateErrorCode,
  NO_TEMPLATE,
  readInvoiceTemplate,
  removeInvoiceTemplate,
  uploadInvoiceTemplate,
} from "../../../data/api/invoice-template.ts";
import { onBackOnline } from "../../../data/offline/back-online.ts";
import type { InvoiceTemplateStatus } from "../../../data/records/billing.ts";
import { useNewestAnswer } from "../../../kit/newest-answer.ts";
import { FileDeliveryError } from "../../../shell/files/deliver-file.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { wordsOfRefusal } from "../../workspace/words-of-refusal.ts";
import { useFileWrites } from "../parts/use-file-writes.ts";
import { downloadInvoiceTemplateReference } from "./download-reference.ts";

export type TemplateFault = InvoiceTemplateErrorCode | "reference" | "saving" | "removal";

/** Whether the clinic has what somebody wanted. */
type Goal = (status: InvoiceTemplateStatus | null) => boolean;

/** `words`: what to say when something goes wrong. */
export function useInvoiceTemplate(words: Record<TemplateFault, string>) {
  /** Null until the clinic has been asked. */
  const [status, setStatus] = useState<InvoiceTemplateStatus | null>(null);
  // Set by a reading that failed, and cleared as soon as the next one starts.
  const [isUnread, setUnread] = useState(false);
  const { lang } = useStaff();
  // Gets `status` so that a fault told with a goal disappears by itself once a later reading shows
  // that the goal was reached.
  const { busy, fault, begin, tell } = useFileWrites(words, status);
  const ask = useNewestAnswer();

  /** Ignores an answer to a question from before a change that has succeeded. */
  const show = useCallback(
    async (read: () => Promise<InvoiceTemplateStatus>) => {
      setUnread(false);
      // A failed reading is caught here and gives no answer, so the last known status stays.
      // Nobody who calls `show` has to handle the error.
      const answer = await ask("template", read).catch(() => setUnread(true));
      if (answer) setStatus(answer.value);
      return answer?.value;
    },
    [ask],
  );

  useEffect(() => {
    void show(readInvoiceTemplate);
    // Returns what `onBackOnline` gives back, which ends the listening when the card goes.
    return onBackOnline(() => void show(readInvoiceTemplate));
  }, [show]);

  // With a goal, asks the clinic before telling: if the change is there after all, nothing is
  // said. If that reading fails too, the fault is told along with its goal.
  async function fail(reason: TemplateFault, goal?: Goal, why?: string): Promise<void> {
    const now = goal && (await show(readInvoiceTemplate));
    if (now && goal(now)) return;
    tell(reason, goal, why);
  }

  return {
    status,
    /** The clinic couldn't say whether it has one. */
    isUnread: isUnread && !status,
    // Reads again without `begin`, so it neither waits for a running change nor clears a fault.
    retry: () => void show(readInvoiceTemplate),
    fault,
    busy,
    upload: (file: File) =>
      begin(async () => {
        // Name and size are all there is to recognise the file by, for example "new.docx" with 4
        // bytes.
        const isThis: Goal = (now) => now?.filename === file.name && now.byteSize === file.size;
        // If the stored template already has this name and size, or isn't known yet, finding them
        // afterwards proves nothing. A lost answer is then told as a failure.
        const wasThis = !status || isThis(status);
        try {
          const stored = await uploadInvoiceTemplate(file);
          // Goes through `show` rather than `setStatus`, so that an older reading still under way
          // can't overwrite the result.
          await show(async () => stored);
        } catch (error) {
          const code = error instanceof InvoiceTemplateError ? error.code : "upload";
          // Only the general "upload" fault leaves open whether the file was stored. The other
          // codes are told without another reading.
          await fail(code, code === "upload" && !wasThis ? isThis : undefined, wordsOfRefusal(error, lang));
        }
      }),
    remove: () =>
      begin(async () => {
        if (await removeInvoiceTemplate()) await show(async () => NO_TEMPLATE);
        else await fail("removal", (now) => now?.hasTemplate === false);
      }),
    downloadReference: (chooserTitle: string) =>
      begin(async () => {
        try {
          await downloadInvoiceTemplateReference(chooserTitle);
        } catch (error) {
          await fail(error instanceof FileDeliveryError ? "saving" : "reference");
        }
      }),
  };
}
