// Whoever a merger brought amid the year stands in the payrolls of the company that it ended, not in the new one's.
import type { StaffRow } from '#shared/contracts/bordro/inputs.ts';
import { addMonths } from '#shared/dates/months.ts';
import { listeMetni } from '#shared/rapor/degerlendirme/items.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { foldText } from '#shared/text/folding.ts';
import { listPayrollCalculations } from '../../db/stores/bordro/payroll-calculations.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { staffOf } from './month-end.ts';

const NAMES_SHOWN = 3;

/** Of people who begin without a tax base: which closed company of the user's paid them this month or the last. */
export function paidByClosedCompany(
  ctx: Pick<HandlerContext, 'db' | 'scope'>,
  period: string,
  staff: readonly StaffRow[],
): string[] {
  const { db } = ctx;
  const sought = new Map(
    staff.flatMap(({ name, cumulativeBaseMinor }) => (cumulativeBaseMinor ? [] : [[foldText(name), name]])),
  );
  const closed = listCompanies(db, { companyIds: companyIdsInReach(ctx) }).filter(
    ({ status }) => status === 'kapali',
  );
  // Everybody's tax base begins anew in January.
  if (!sought.size || !closed.length || period.endsWith('-01')) return [];
  const months = [period, addMonths(period, -1)];
  return listPayrollCalculations(db, {
    companyIds: closed.map(({ id }) => id),
    includeUnassigned: false,
    kind: 'toplu',
    statuses: ['aktif'],
  })
    .filter((saved) => months.includes(saved.period))
    .sort((one, other) => other.period.localeCompare(one.period))
    .flatMap((saved) => {
      const people = [...staffOf(db, saved.id)].flatMap(([key, { passedOn }]) => {
        const name = sought.get(key);
        const { left } = passedOn['kümülatif matrahı'];
        return name && left && sought.delete(key) ? [`${name} (${formatMoneyMinor(left)})`] : [];
      });
      const shared =
        saved.period === period
          ? ' İki bordronun asgari ücret istisnası birlikte aylık sınırı aşamaz (GVK md. 23/18).'
          : '';
      return people.length
        ? `${listeMetni(people, NAMES_SHOWN)}: kapanan ${saved.companyName} şirketinin ${formatMonth(saved.period)} bordrosunda da var; parantezdeki, oradaki ay sonu matrahıdır. Birleşmeyle geldiyse kümülatif matrahını denetleyin.${shared}`
        : [];
    });
}
