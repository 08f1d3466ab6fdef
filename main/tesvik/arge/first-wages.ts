/*
 * Finds research projects whose deduction began amid a month although that whole month's wages
 * were entered, and turns each case into a gap. Staff expenses are grouped by project once; the
 * function handed back then looks at one project link at a time. It tests three beginnings, the
 * project's start, the centre's certificate and the end of the technopark exemption, and gives a
 * gap for each that holds.
 */
import { addDays } from '#shared/dates/iso-date.ts';
import type { CertificateFile } from '#shared/tesvik/arge/certificate.ts';
import { firstWagesGap, wholeFirstMonth } from '#shared/tesvik/arge/first-wages.ts';
import { exemptSpan } from '#shared/tesvik/teknokent/window.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import type { Db } from '../../db/connection.ts';
import type { ResearchProject } from '../../db/stores/tesvik/arge/records.ts';
import { zoneReader } from '../../db/stores/tesvik/teknokent/records.ts';
import { type ArgeExpense, isOfCenter, standingOfProjects } from './expense-context.ts';

/** Projects that came into the deduction amid a month, by their support, their centre's certificate or out of a technopark, with its whole wages. */
export function projectsWithFirstWages(
  db: Db,
  companyId: string,
  files: readonly (CertificateFile & { id: string })[],
  expenses: readonly ArgeExpense[],
): (link: ResearchProject) => ReturnType<typeof firstWagesGap>[] {
  const wages = Map.groupBy(
    expenses.filter(
      ({ isStaff, spender, deductionBasis }) =>
        isStaff && spender !== 'ortak' && deductionBasis !== 'esas_degil',
    ),
    ({ projectId }) => projectId,
  );
  const zoneOn = zoneReader(db, { companyIds: [companyId] });
  return (link) => {
    const { projectId, code, startDate } = link;
    const own = wages.get(projectId);
    if (!own) return [];
    const center = isOfCenter(link) ? files.find(({ id }) => id === link.centerId) : undefined;
    const certified = center?.certificateDate;
    // ISO dates compare rightly as text. A project that starts on the certificate's own day or
    // later has no time before it, so the certificate isn't tested.
    const first = certified && startDate && startDate < certified && wholeFirstMonth(own, certified);
    // A project that already stood as 'gecerli' on the day before the certificate was in the
    // deduction by another way, so the certificate didn't bring it in.
    const isNew =
      first && standingOfProjects(db, companyId)(projectId, addDays(certified, -1))?.state !== 'gecerli';
    const zone = zoneOn(projectId, own[0]?.expenseDate ?? '');
    const left = zone?.acceptanceDate && exemptSpan(zone).to;
    // left is the last exempt day, so the deduction begins a day later: with left at 2024-03-14
    // the month is checked from 2024-03-15.
    const outside = left && wholeFirstMonth(own, addDays(left, 1));
    const started = !isOfCenter(link) && !left && startDate && wholeFirstMonth(own, startDate);
    return [
      ...(started
        ? [
            firstWagesGap(
              code,
              startDate,
              started,
              `desteklenen proje ${formatDateTR(startDate)} gününde başladı`,
            ),
          ]
        : []),
      ...(isNew
        ? [
            firstWagesGap(
              code,
              certified,
              first,
              `“${center.name}” için merkez belgesi ${formatDateTR(certified)} tarihli`,
            ),
          ]
        : []),
      ...(outside
        ? [
            firstWagesGap(
              code,
              addDays(left, 1),
              outside,
              `proje ${formatDateTR(left)} gününe kadar teknokentteydi`,
            ),
          ]
        : []),
    ];
  };
}
