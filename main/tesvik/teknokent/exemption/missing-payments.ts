// Grants that were paid and that nobody has entered as income of a technopark's projects.
import { addDays } from '#shared/dates/iso-date.ts';
import { KOS_GRANT_KINDS, RESEARCH_SUBPROGRAM } from '#shared/tesvik/kosgeb/codes.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { Db } from '../../../db/connection.ts';
import { listDestekProjects } from '../../../db/stores/tesvik/destek/projects.ts';
import { listDestekSupports } from '../../../db/stores/tesvik/destek/supports.ts';
import { listKosFiles, listKosSupportLines } from '../../../db/stores/tesvik/kosgeb/records.ts';
import { listTgbRevenues } from '../../../db/stores/tesvik/teknokent/lines.ts';
import type { TgbCalculationRow } from '../../../db/stores/tesvik/teknokent/records.ts';
import { listTkdFiles, listTkdPayments } from '../../../db/stores/tesvik/tubitak/records.ts';

const sumOf = (rows: readonly { amountMinor: number | null }[]): number =>
  rows.reduce((sum, { amountMinor }) => sum + (amountMinor ?? 0), 0);

type Period = Pick<TgbCalculationRow, 'companyId' | 'periodFrom' | 'periodTo'>;

/** What TÜBİTAK has paid for spending until a day. */
const paidClaims = (db: Db, companyId: string, day: string) =>
  listTkdPayments(db, { companyIds: [companyId], statuses: ['aktif'] }).filter(
    ({ kind, state, amountMinor, paidOn }) =>
      kind === 'donem_odemesi' && state === 'gerceklesti' && amountMinor && paidOn && paidOn <= day,
  );

/**
 * Payments of TÜBİTAK that a project's income lacks, though others of them were entered. `otherIncome`: what the projects
 * have of it in the period.
 */
export function missingPayments(
  db: Db,
  { companyId, periodFrom, periodTo }: Period,
  otherIncome: ReadonlyMap<string, number>,
): string[] {
  const companyIds = [companyId];
  const files = listTkdFiles(db, { companyIds, statuses: ['aktif'] }).filter(({ projectId }) =>
    otherIncome.has(projectId),
  );
  if (!files.length) return [];
  const payments = paidClaims(db, companyId, periodTo);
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

/** Research grants of KOSGEB without a project, unless the projects have other income for which TÜBİTAK hasn't paid. */
export function grantsOfNoProject(db: Db, { companyId, periodFrom, periodTo }: Period): string[] {
  const companyIds = [companyId];
  const ofCompany = { companyIds, statuses: ['aktif'] } as const;
  const research = new Set(
    listKosFiles(db, ofCompany).flatMap(({ id, subprogram }) =>
      subprogram === RESEARCH_SUBPROGRAM ? id : [],
    ),
  );
  if (!research.size) return [];
  const ofProjects = new Set(
    listDestekSupports(db, { companyIds }).flatMap(({ id, projectId }) => (projectId ? id : [])),
  );
  const paid = listKosSupportLines(db, ofCompany).filter(
    ({ fileId, supportKind, supportId, returnsLineId, state, paidMinor, paidOn }) =>
      research.has(fileId) &&
      KOS_GRANT_KINDS.includes(supportKind) &&
      !returnsLineId &&
      (state === 'odendi' || state === 'beklenen') &&
      paidMinor &&
      paidOn &&
      paidOn <= periodTo &&
      !(supportId && ofProjects.has(supportId)),
  );
  const now = paid.filter(({ paidOn }) => paidOn && paidOn >= periodFrom);
  if (!now.length) return [];
  const income = listTgbRevenues(db, { companyIds, to: periodTo }).filter(({ kind }) => kind === 'diger');
  const entered = sumOf(income) - sumOf(paidClaims(db, companyId, periodTo));
  const paidMinor = paid.reduce((sum, line) => sum + (line.paidMinor ?? 0), 0);
  const tolerated = paidMinor / 10;
  return paidMinor - entered <= tolerated
    ? []
    : now.map(
        ({ element }) =>
          `KOSGEB'in ödediği "${element}" hibesi projelerin gelirleri arasında görünmüyor. Ticari kâra gelir olarak girdiyse projesine "Diğer gelir" olarak ekleyip kapsamını değerlendirin; özel fon hesabında duruyorsa eklemeyin, destek kaydında projesini seçin.`,
      );
}
