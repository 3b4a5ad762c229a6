import type { Medicines } from "./use-medicines.ts";

/** For the card above the paper. */
export function MedicinesBar(_props: { medicines: Medicines }) {
  return null;
}
