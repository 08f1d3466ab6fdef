// Recorded duties to invest whose money isn't invested yet, or wasn't in time.
import type { VcObligationResult } from '#shared/tesvik/girisim/obligation.ts';
import { GIRIS_YAKLASAN_GUN, girisDayDiff } from '#shared/tesvik/girisim/parameters.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatTRY } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { listGirisVcInvestments, listGirisVcObligations } from '../../db/stores/tesvik/girisim/records.ts';
import { assessObligations } from './inputs.ts';
import { loadGirisParams } from './summary.ts';

export interface OpenDuty {
  id: string;
  companyId: string;
  label: string;
  deadline: string;
  /** What is to be done, in a whole sentence. */
  text: string;
}

/** The recorded duties, each with how it stands on a day. */
export function assessedDuties(db: Db, companyIds: readonly string[] | null, asOf: string) {
  const active = { companyIds, statuses: ['aktif'] } as const;
  const obligations = listGirisVcObligations(db, active);
  if (!obligations.length) return [];
  const results = assessObligations(
    obligations,
    listGirisVcInvestments(db, active),
    loadGirisParams(db),
    asOf,
  );
  return obligations.flatMap((duty) => {
    const result = results.get(duty.id);
    return result ? [{ duty, result }] : [];
  });
}

/** While money is still to be invested, and for a while after it wasn't: the tax return needs correcting then. */
const isOpen = ({ status, deadline }: VcObligationResult, asOf: string): boolean =>
  status === 'eksik_yerine_getirildi'
    ? (girisDayDiff(deadline, asOf) ?? 0) <= GIRIS_YAKLASAN_GUN
    : status === 'bekliyor';

/** How many recorded duties still ask for an investment, or may do so. */
export const unfulfilledDuties = (db: Db, companyIds: readonly string[], asOf: string): number =>
  assessedDuties(db, companyIds, asOf).filter(
    ({ result }) => result.status === 'hesaplanamiyor' || isOpen(result, asOf),
  ).length;

export function openDuties(db: Db, asOf: string, companyIds: readonly string[] | null = null): OpenDuty[] {
  return assessedDuties(db, companyIds, asOf).flatMap(({ duty: { id, companyId, label }, result }) => {
    const { status, deadline, shortfall } = result;
    if (!isOpen(result, asOf)) return [];
    const text =
      status === 'eksik_yerine_getirildi'
        ? `${formatTRY(shortfall.value)} eksik yatırıldı; yararlanılan istisna ya da indirimin bir kısmı için beyanı düzeltin.`
        : `${formatDate(deadline)} tarihine kadar ${formatTRY(shortfall.value)} daha yatırılmalı; eksik kalırsa yararlanılan istisna ya da indirimin bir kısmı geri alınır.`;
    return { id, companyId, label, deadline, text };
  });
}

/** A company's duties whose last day is near or has passed. */
export const pressingDuties = (db: Db, asOf: string, companyId: string): string[] =>
  openDuties(db, asOf, [companyId])
    .filter(({ deadline }) => (girisDayDiff(asOf, deadline) ?? 0) <= GIRIS_YAKLASAN_GUN)
    .map(({ label, text }) => `${label}: ${text}`);
