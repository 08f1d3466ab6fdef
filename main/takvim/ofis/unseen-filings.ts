// Payments that the office alone has noted, though the loaded statements of their day show none.
import type { Db } from '../../db/connection.ts';
import type { TaxState } from '../../db/stores/takvim/filed-taxes.ts';
import type { listOfisFilings } from '../../db/stores/takvim/office.ts';
import type { TaxCalendarRow } from '../../db/stores/takvim/tax-calendar.ts';
import { unseenPayments } from '../../db/stores/takvim/unseen-payments.ts';

type Filing = ReturnType<typeof listOfisFilings>[number];

export function unseenFilings(db: Db, deadlines: readonly TaxCalendarRow[], companyIds: readonly string[]) {
  const isUnseen = unseenPayments(db, deadlines, companyIds);
  return (deadline: TaxCalendarRow, { payments }: TaxState, filing: Filing | undefined): boolean => {
    // What the cash plan has as well is told there.
    if (filing?.state !== 'odendi' || !filing.paidOn || payments.length) return false;
    const { companyId, paidOn: on, paidMinor } = filing;
    return isUnseen({ companyId, deadline, on, minor: paidMinor ?? 0 });
  };
}
