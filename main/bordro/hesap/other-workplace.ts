// Whoever goes from one workplace to another amid the month stands in the payrolls of both, but his minimum wage is exempt once.
import type { StaffRow } from '#shared/contracts/bordro/inputs.ts';
import { daysInMonth } from '#shared/dates/months.ts';
import { listeMetni } from '#shared/rapor/degerlendirme/items.ts';
import { foldText } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import { listPayrollCalculations, payrollInputJson } from '../../db/stores/bordro/payroll-calculations.ts';
import { askedIn, replaces } from './month-end.ts';

const NAMES_SHOWN = 3;
const FULL_MONTH = 30;

/** Of a list's people, whom another saved payroll of the month pays for the rest of it; namesakes have more days together. */
export function paidAtOtherWorkplace(
  db: Db,
  companyId: string,
  period: string,
  staff: readonly StaffRow[],
): string[] {
  const month = Math.max(FULL_MONTH, daysInMonth(period));
  const own = Map.groupBy(staff, ({ name }) => foldText(name));
  const names = new Set(own.keys());
  const found = new Map<string, string>();
  for (const { id, kind, title, ...saved } of listPayrollCalculations(db, {
    companyId,
    kind: 'toplu',
    statuses: ['aktif'],
  })) {
    if (saved.period !== period) continue;
    const others = askedIn({ kind, inputJson: payrollInputJson(db, id) }).flatMap((one) =>
      'name' in one ? one : [],
    );
    if (replaces(names, new Set(others.map(({ name }) => foldText(name))))) continue;
    for (const { name, days } of others) {
      const [only, another] = own.get(foldText(name)) ?? [];
      if (only?.days && days && !another && only.days + days <= month)
        found.set(only.name, `${only.name} (“${title}”, ${days} gün)`);
    }
  }
  return found.size
    ? [
        `${listeMetni([...found.values()], NAMES_SHOWN)}: bu ayın başka bir bordrosunda da var. Aynı kişiyse asgari ücret istisnası iki kez uygulanır; bütün ayını tek bordroda, tek satırda hesaplayın.`,
      ]
    : [];
}
