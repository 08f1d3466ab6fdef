/*
 * Recomputes a yearly period's profit after its books were corrected and returns a changed copy in
 * the shape of the stored row, so that it can be worked out like any other period.
 */
import type { Db } from '../../db/connection.ts';
import { argeIndPeriods } from '../../db/schema/index.ts';
import type { ArgePeriodRow } from '../../db/stores/tesvik/arge/records.ts';
import { type CorrectedProfit, correctedProfit } from '../corrected-profit.ts';
import { periodDto } from './dto.ts';

/** The period with the earnings that a correction of its year's books leaves; none while they say what they said. */
export function withCorrectedBooks(
  db: Db,
  period: ArgePeriodRow,
): (Pick<CorrectedProfit, 'profits'> & { period: ArgePeriodRow }) | null {
  if (period.periodKind !== 'yillik') return null;
  const { id, companyId, periodFrom: startDate, periodTo: endDate } = period;
  const { taxInput, profitMinor } = periodDto(period);
  // The profit in the tax input goes before the plain one.
  const typed = taxInput?.ticariBilancoKariMinor ?? profitMinor;
  const corrected = correctedProfit(db, argeIndPeriods, { id, companyId, startDate, endDate, typed });
  if (!corrected) return null;
  const { profits, moved } = corrected;
  // Both profit fields move by the same function; a missing one stays null, and the other tax
  // inputs are kept.
  return {
    profits,
    period: {
      ...period,
      profitMinor: profitMinor === null ? null : moved(profitMinor),
      taxInputJson:
        taxInput &&
        JSON.stringify({ ...taxInput, ticariBilancoKariMinor: moved(taxInput.ticariBilancoKariMinor) }),
    },
  };
}
