// What the card knows of the clinic's template, and everything that people do with it: one thing at a time.
import { useCallback, useEffect, useState } from "react";
import {
  fetchInvoiceTemplate,
  InvoiceTemplateError,
  type InvoiceTemplateErrorCode,
  NO_TEMPLATE,
  readInvoiceTemplate,
  removeInvoiceTemplate,
  uploadInvoiceTemplate,
} from "../../data/api/invoice-template.ts";
import { onBackOnline } from "../../data/offline/back-online.ts";
import type { InvoiceTemplateStatus } from "../../data/records/billing.ts";
import { useNewestAnswer } from "../../kit/newest-answer.ts";
import { useIsHere } from "../../kit/use-is-here.ts";
import { useOneWrite } from "../../kit/use-one-write.ts";
import { FileDeliveryError } from "../../shell/files/deliver-file.ts";
import { downloadInvoiceTemplateReference } from "./download-reference.ts";

export type TemplateFault = InvoiceTemplateErrorCode | "reference" | "saving" | "removal";

/** Whether the clinic has what somebody wanted. */
type Goal = (status: InvoiceTemplateStatus) => boolean;

/** `tellElsewhere` is for those who have left the card meanwhile. */
export function useInvoiceTemplate(tellElsewhere: (fault: TemplateFault) => void) {
  /** Null until the clinic has been asked. */
  const [status, setStatus] = useState<InvoiceTemplateStatus | null>(null);
  /** With a goal when the answer got lost: the change may have been made all the same. */
  const [fault, setFault] = useState<{ reason: TemplateFault; goal?: Goal } | null>(null);
  const { busy, run } = useOneWrite();
  const ask = useNewestAnswer();
  const isHere = useIsHere();

  /** Ignores an answer to a question from before a change that has succeeded. */
  const show = useCallback(
    async (read: () => Promise<InvoiceTemplateStatus>) => {
      const answer = await ask("template", read).catch(() => null);
      if (answer) setStatus(answer.value);
      return answer?.value;
    },
    [ask],
  );

  useEffect(() => {
    void show(fetchInvoiceTemplate);
    return onBackOnline(() => void show(readInvoiceTemplate));
  }, [show]);

  const begin = (action: () => Promise<void>) =>
    run(async () => {
      setFault(null);
      await action();
    });

  async function fail(reason: TemplateFault, goal?: Goal): Promise<void> {
    const now = goal && (await show(readInvoiceTemplate));
    if (now && goal?.(now)) return;
    if (isHere.current) setFault({ reason, goal });
    else tellElsewhere(reason);
  }

  return {
    status,
    fault: fault && !(status && fault.goal?.(status)) ? fault.reason : null,
    busy,
    upload: (file: File) =>
      begin(async () => {
        const isThis: Goal = ({ filename, byteSize }) => filename === file.name && byteSize === file.size;
        const wasThis = !status || isThis(status);
        try {
          const stored = await uploadInvoiceTemplate(file);
          await show(async () => stored);
        } catch (error) {
          const code = error instanceof InvoiceTemplateError ? error.code : "upload";
          await fail(code, code === "upload" && !wasThis ? isThis : undefined);
        }
      }),
    remove: () =>
      begin(async () => {
        if (await removeInvoiceTemplate()) await show(async () => NO_TEMPLATE);
        else await fail("removal", ({ hasTemplate }) => !hasTemplate);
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
