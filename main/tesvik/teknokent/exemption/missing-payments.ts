// Payments of TÜBİTAK that a project's income lacks, though others of them were entered.
import { addDays } from '#shared/dates/iso-date.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { Db } from '../../../db/connection.ts';
import { listDestekProjects } from '../../../db/stores/tesvik/destek/projects.ts';
import { listTgbRevenues } from '../../../db/stores/tesvik/teknokent/lines.ts';
import type { TgbCalculationRow } from '../../../db/stores/tesvik/teknokent/records.ts';
import { listTkdFiles, listTkdPayments } from '../../../db/stores/tesvik/tubitak/records.ts';

const sumOf = (rows: readonly { amountMinor: number | null }[]): number =>
  rows.reduce((sum, { amountMinor }) => sum + (amountMinor ?? 0), 0);

/** `otherIncome`: what the projects have of it in the period. */
export function missingPayments(
  db: Db,
  { companyId, periodFrom, periodTo }: Pick<TgbCalculationRow, 'companyId' | 'periodFrom' | 'periodTo'>,
  otherIncome: ReadonlyMap<string, number>,
): string[] {
  const companyIds = [companyId];
  const ofCompany = { companyIds, statuses: ['aktif'] } as const;
  const files = listTkdFiles(db, ofCompany).filter(({ projectId }) => otherIncome.has(projectId));
  if (!files.length) return [];
  const payments = listTkdPayments(db, ofCompany).filter(
    ({ kind, state, amountMinor, paidOn }) =>
      kind === 'donem_odemesi' && state === 'gerceklesti' && amountMinor && paidOn && paidOn <= periodTo,
  );
  return files.flatMap(({ id, projectId }) => {
    const paid = payments.filter(({ fileId }) => fileId === id);
    const now = paid.filter(({ paidOn }) => paidOn && paidOn >= periodFrom);
    const entered = otherIncome.get(projectId) ?? 0;
    // Amounts are rounded or a little less than was paid: only a whole payment is missed.
    const tolerated = Math.min(...now.map(({ amountMinor }) => amountMinor ?? 0)) / 2;
    const lacking = sumOf(now) - entered;
    if (!(lacking > tolerated)) return [];
    // Whoever enters a grant when it is decided has done so before its money came.
    const before = listTgbRevenues(db, { companyIds, projectId, to: addDays(periodFrom, -1) });
    const missing = Math.min(
      lacking,
      sumOf(paid) - entered - sumOf(before.filter(({ kind }) => kind === 'diger')),
    );
    if (missing <= tolerated) return [];
    const [project] = listDestekProjects(db, { companyIds, projectIds: [projectId] });
    return `${project?.code}: TÜBİTAK'ın dönemde ödediği ${formatMoneyMinor(sumOf(now))} desteğin ${formatMoneyMinor(missing)} kadarı projenin gelirleri arasında yok. Ticari kâra gelir olarak girdiyse projeye "Diğer gelir" olarak ekleyip kapsamını değerlendirin; özel fon hesabında duruyorsa eklemeyin.`;
  });
}
