// A year's earnings, as far as its books were corrected since somebody typed them.
import { getTableName } from 'drizzle-orm';
import type { Decimal } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import type { Db } from '../../db/connection.ts';
import { argeIndPeriods } from '../../db/schema/index.ts';
import { latestRunRef, latestRunRefOn } from '../../db/stores/analiz/analysis-runs.ts';
import { lastWrittenAt } from '../../db/stores/history.ts';
import { findPeriodOfDays } from '../../db/stores/sirket/periods.ts';
import type { ArgePeriodRow } from '../../db/stores/tesvik/arge/records.ts';
import { profitOf } from '../../vergi/girdiler/analysis.ts';
import { periodDto } from './dto.ts';

export interface CorrectedBooks {
  period: ArgePeriodRow;
  /** The profit of the books when the earnings were typed, and today's. */
  profits: readonly [then: Decimal, today: Decimal];
}

/** The period with the earnings that its correction leaves; none while its books say what they said. */
export function withCorrectedBooks(db: Db, period: ArgePeriodRow): CorrectedBooks | null {
  const { id, companyId, periodKind, periodFrom: startDate, periodTo: endDate } = period;
  const books = periodKind === 'yillik' && findPeriodOfDays(db, companyId, { startDate, endDate });
  const typedAt = books && lastWrittenAt(db, getTableName(argeIndPeriods), id);
  const run = typedAt && latestRunRefOn(db, companyId, books.id, typedAt);
  const latest = run && latestRunRef(db, companyId, books.id);
  if (!latest || latest.id === run.id) return null;
  const [then, today] = [profitOf(db, run.id)?.value, profitOf(db, latest.id)?.value];
  if (!then || !today || then.eq(today)) return null;
  const { taxInput, profitMinor } = periodDto(period);
  const typed = taxInput?.ticariBilancoKariMinor ?? profitMinor;
  const [before, now] = [decimalToMinor(then), decimalToMinor(today)];
  // Whoever knew better than the books has typed what they say by now.
  if (typed === null || Math.abs(typed - now) < Math.abs(typed - before)) return null;
  const moved = (minor: number) => minor + now - before;
  return {
    profits: [then, today],
    period: {
      ...period,
      profitMinor: profitMinor === null ? null : moved(profitMinor),
      taxInputJson:
        taxInput &&
        JSON.stringify({ ...taxInput, ticariBilancoKariMinor: moved(taxInput.ticariBilancoKariMinor) }),
    },
  };
}
