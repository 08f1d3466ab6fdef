import { formatMoneyMinor } from '../../text/display.ts';

/** What the staff time of a project cost, while no staff expense was booked for it. */
export interface UnbookedStaffCost {
  projectId: string;
  projectCode: string;
  costMinor: number;
}

export const staffCostName = ({ projectCode, costMinor }: UnbookedStaffCost): string =>
  `${projectCode} projesinde gider olarak yazılmamış ${formatMoneyMinor(costMinor)} personel-zaman maliyeti`;
