import { addMonths, monthOf } from '../../dates/months.ts';
import { formatMoneyMinor } from '../../text/display.ts';

/** The month in which wages were earned: they are dated within it, or in the first days of the next one, when they are paid. */
export function wageMonth(expenseDate: string): string {
  const day = expenseDate.slice(-2);
  return addMonths(monthOf(expenseDate), day > '01' && day <= '10' ? -1 : 0);
}

/**
 * Staff that stands among a project's expenses would count twice with its time. The last such expense bears the months up
 * to its own; later time stands nowhere else.
 */
export const isBookedStaff = (month: string, lastExpenseOn: string | undefined): boolean =>
  lastExpenseOn !== undefined && month <= monthOf(lastExpenseOn);

/** What the staff time of a project cost, while no staff expense was booked for it. */
export interface UnbookedStaffCost {
  projectId: string;
  projectCode: string;
  costMinor: number;
}

export const staffCostName = ({ projectCode, costMinor }: UnbookedStaffCost): string =>
  `${projectCode} projesinde gider olarak yazılmamış ${formatMoneyMinor(costMinor)} personel-zaman maliyeti`;
