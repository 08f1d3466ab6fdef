import { marginOf } from '#shared/banka/kovenant/measure.ts';
import type { Covenant, LastMeasurement } from '#shared/contracts/banka/covenants.ts';
import { D, decimalText } from '#shared/money/decimal.ts';
import { findRatioDefinition } from '#shared/oran/library/library.ts';
import { readDecimal } from '#shared/text/display.ts';
import { storedJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { type DatedMeasurement, listLastMeasurements } from '../../db/stores/banka/covenant-measurements.ts';
import type { CovenantRow } from '../../db/stores/banka/covenants.ts';
import { listHistoryOfTable } from '../../db/stores/history.ts';

const sameNumber = (a: string | null, b: string | null) => String(readDecimal(a)) === String(readDecimal(b));

/** `then` is the covenant as it stood when it was measured; the measurement itself tells only the base that was used. */
function lastMeasurementOf(
  now: CovenantRow,
  then: Partial<CovenantRow>,
  measured: DatedMeasurement,
): LastMeasurement {
  const { metricCode = now.metricCode, operator = now.operator, basis: askedBasis = measured.basis } = then;
  const { value, threshold, warnBufferPct } = measured;
  return {
    ...measured,
    metricCode,
    operator,
    unit: findRatioDefinition(metricCode)?.unit ?? null,
    stale:
      metricCode !== now.metricCode ||
      operator !== now.operator ||
      askedBasis !== now.basis ||
      !sameNumber(threshold, now.threshold) ||
      !sameNumber(warnBufferPct, now.warnBufferPct),
    margin: value && decimalText(marginOf(D(value), operator, D(threshold))),
  };
}

export function covenantListItems(db: Db, rows: readonly CovenantRow[]): Covenant[] {
  const ids = rows.map((row) => row.id);
  const last = listLastMeasurements(db, ids);
  const versions = new Map(
    listHistoryOfTable(db, 'covenants', ids).map((row) => [
      `${row.recordId}:${row.version}`,
      row.payloadJson,
    ]),
  );
  return rows.map((row) => {
    const measured = last.get(row.id);
    if (!measured) return { ...row, lastMeasurement: null };
    const then = storedJson<CovenantRow>(versions.get(`${row.id}:${measured.covenantVersion}`) ?? null);
    return { ...row, lastMeasurement: lastMeasurementOf(row, then ?? {}, measured) };
  });
}
