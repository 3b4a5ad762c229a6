// Which clinic's site and portal are shown at which address. The setting TAVRIN_CLINIC_ADDRESSES gives clinics one of their own.
import type { Platform } from "../../core/platform.ts";
import { notFound } from "../../core/refusal.ts";

/** Runs at every start: an address that has left the settings is no clinic's any more. */
export function noteClinicHosts({ store, settings }: Platform): void {
  store.transaction(() => {
    store.run("update siteBrands set host = null where host is not null");
    for (const [clinicId, address] of Object.entries(settings.clinicAddresses)) {
      store.run(
        `insert into siteBrands (clinicId, host) select id, ? from clinics where id = ?
         on conflict (clinicId) do update set host = excluded.host`,
        new URL(address).hostname,
        clinicId,
      );
    }
  });
}

/** The clinic that owns this host name, or else the one from the settings. */
export function clinicOfHost(platform: Platform, url: URL): string {
  const clinicId = findClinic(platform, url);
  if (!clinicId) throw notFound();
  return clinicId;
}

const findClinic = ({ store, settings }: Platform, { hostname }: URL): string | undefined =>
  store.get<{ id: string }>(
    "select id from clinics where id = coalesce((select clinicId from siteBrands where host = ?), ?)",
    hostname,
    settings.siteClinicId,
  )?.id;

export const hostOf = ({ store }: Platform, clinicId: string) =>
  store.get<{ host: string | null }>("select host from siteBrands where clinicId = ?", clinicId)?.host;

/** Where the clinic's patients sign in: at its own address, or else at the one that was asked, if that shows its portal. */
export function portalAddress(platform: Platform, clinicId: string, asked: URL): string | null {
  const { clinicAddresses, pageOrigins } = platform.settings;
  const own = clinicAddresses[clinicId];
  if (own || findClinic(platform, asked) !== clinicId) return own ?? null;
  // Not every proxy says that people come by https.
  return pageOrigins.find((page) => URL.parse(page)?.host === asked.host) ?? asked.origin;
}
