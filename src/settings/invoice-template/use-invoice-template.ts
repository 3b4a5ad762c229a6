// What the card knows of the clinic's template, and everything that people do with it: one thing at a time.
import { useCallback, useEffect, useRef, useState } from "react";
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
import { useOneWrite } from "../../kit/use-one-write.ts";
import { FileDeliveryError } from "../../shell/files/deliver-file.ts";
import { downloadInvoiceTemplateReference } from "./download-reference.ts";

export type TemplateFault = InvoiceTemplateErrorCode | "reference" | "saving" | "removal";

/** Whether the clinic has what somebody wanted. */
type Goal = (status: InvoiceTemplateStatus) => boolean;

export function useInvoiceTemplate() {
  /** Null until the clinic has been asked. */
  const [status, setStatus] = useState<InvoiceTemplateStatus | null>(null);
  const [fault, setFault] = useState<TemplateFault | null>(null);
  const { busy, run } = useOneWrite();
  const ask = useNewestAnswer();
  /** Of a change that failed without a clear answer: it may have been made all the same. */
  const unclear = useRef<Goal | null>(null);

  /** Ignores an answer to a question from before a change that has succeeded. */
  const show = useCallback(
    async (read: () => Promise<InvoiceTemplateStatus>) => {
      const answer = await ask("template", read).catch(() => null);
      if (answer) setStatus(answer.value);
      return answer?.value;
    },
    [ask],
  );

  const lookAgain = useCallback(async () => {
    const now = await show(readInvoiceTemplate);
    if (!now || !unclear.current) return;
    if (unclear.current(now)) setFault(null);
    unclear.current = null;
  }, [show]);

  useEffect(() => {
    void show(fetchInvoiceTemplate);
    return onBackOnline(() => void lookAgain());
  }, [show, lookAgain]);

  const begin = (action: () => Promise<void>) =>
    run(async () => {
      setFault(null);
      unclear.current = null;
      await action();
    });

  async function failUnclearly(reason: TemplateFault, goal: Goal): Promise<void> {
    unclear.current = goal;
    setFault(reason);
    await lookAgain();
  }

  return {
    status,
    fault,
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
          if (code !== "upload") return setFault(code);
          await failUnclearly(code, (now) => !wasThis && isThis(now));
        }
      }),
    remove: () =>
      begin(async () => {
        if (await removeInvoiceTemplate()) await show(async () => NO_TEMPLATE);
        else await failUnclearly("removal", ({ hasTemplate }) => !hasTemplate);
      }),
    downloadReference: (chooserTitle: string) =>
      begin(async () => {
        try {
          await downloadInvoiceTemplateReference(chooserTitle);
        } catch (error) {
          setFault(error instanceof FileDeliveryError ? "saving" : "reference");
        }
      }),
  };
}
