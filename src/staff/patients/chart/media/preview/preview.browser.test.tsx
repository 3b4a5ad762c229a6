/*
 * Renders the patient preview in a browser over a stubbed clinic read, and checks how its layers
 * close and how it tells a failed read. Each test hands its own `getPatientImagePreview` to
 * `renderStaff` and then looks for buttons, list items and alerts as a person would. In the second
 * test the answers are queued on a mock, so the order of the mock calls decides which read fails.
 */
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { ClinicData } from "../../../../../data/clinic-data/clinic-data.ts";
import type { MarkShape } from "../../../../../data/records/media.ts";
import { staffFailure } from "../../../../../data/requests/request-errors.ts";
import { renderStaff } from "../../../../workspace/staff-fixture.tsx";
import { notifyMediaChanged } from "../media-changed.ts";
import { PatientImagePreview } from "./PatientImagePreview.tsx";

type Preview = Awaited<ReturnType<ClinicData["getPatientImagePreview"]>>;

const r2Url = "data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==";
const circle: MarkShape = { kind: "ellipse", color: "ok", w: 0.1, cx: 0.5, cy: 0.5, rx: 0.2, ry: 0.2 };
const staged = (id: string, stageLabelAr = "") => ({
  ...{ id, r2Url, stageLabel: id, stageLabelAr, caption: "", captionAr: "", capturedOn: "2024-03-05" },
  ...{ albumId: "", sortOrder: 1, sharedToPatient: true },
});
/**
 * The id is the number of images, so albums in one answer need different lengths to have different
 * ids.
 */
const album = (images: Preview["albums"][number]["images"]) => ({
  ...{ id: `${images.length}`, patientId: "p1", title: "", titleAr: "", images },
});

const photos = () => page.getByRole("button", { name: "Open this photo full size" });

test("gallery and series open apart, and Escape closes only what lies on top", async () => {
  const onClose = vi.fn();
  // The first album is empty and the third must stay out. Four photo buttons are therefore two
  // from the gallery and two from the second album.
  const answer: Preview = {
    gallery: [
      { id: "g1", r2Url, caption: "Smile", captionAr: "", annotations: [circle] },
      { id: "g2", r2Url, caption: "", captionAr: "", annotations: [] },
    ],
    albums: [album([]), album([staged("Before"), staged("After")]), album([staged("Not this one")])],
  };
  await renderStaff(<PatientImagePreview patientId="p1" onClose={onClose} />, {
    db: { getPatientImagePreview: async () => answer },
  });
  await expect.element(page.getByRole("listitem").filter({ hasText: "After" })).toBeVisible();
  expect(photos().elements()).toHaveLength(4);
  await expect.poll(() => document.querySelectorAll("[data-preview-gallery-item=g1] svg > *").length).toBe(1);

  // Index 3 is the fourth button: "g1", "g2", "Before", then "After". The picture in the series
  // has the same name as the one in the viewer, hence `last()`.
  await photos().nth(3).click();
  await expect.element(page.getByRole("img", { name: "After" }).last()).toBeVisible();
  await userEvent.keyboard("{Escape}");
  // The viewer has to be gone before the second Escape, or both presses could go to the same
  // layer.
  await expect.poll(() => document.querySelectorAll("[data-layer=viewer]").length).toBe(0);
  expect(onClose).not.toHaveBeenCalled();
  await userEvent.keyboard("{Escape}");
  expect(onClose).toHaveBeenCalledOnce();
});

test("a preview that can't be read says so and can be read again", async () => {
  const read = vi.fn<ClinicData["getPatientImagePreview"]>();
  // The single rejection is used up by the first read, and later reads get the empty answer.
  read.mockRejectedValueOnce(staffFailure("/progress-images/preview", 500));
  read.mockResolvedValue({ gallery: [], albums: [] });
  await renderStaff(<PatientImagePreview patientId="p1" onClose={() => {}} />, {
    db: { getPatientImagePreview: read },
  });
  await expect.element(page.getByRole("alert")).toMatchTextContent("Preview isn’t available right now.");
  await page.getByRole("button", { name: "Try again" }).click();
  await expect.element(page.getByText("No shared gallery photos yet.")).toBeVisible();
  await expect.element(page.getByText("No progress photos shared yet.")).toBeVisible();
  // What was true a moment ago is not what the patient sees right now.
  read.mockRejectedValueOnce(staffFailure("/progress-images/preview", 500));
  // Makes the open preview read again, which meets the rejection queued just before. The alert
  // must come although an earlier read had succeeded.
  notifyMediaChanged("p1");
  await expect.element(page.getByRole("alert")).toBeVisible();
});
