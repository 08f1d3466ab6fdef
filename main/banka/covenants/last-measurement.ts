/*
 * Gives each listed covenant its last measurement by one of two ways. A covenant with status
 * 'aktif' is measured while the list is built, on the run found for its company. For another
 * status the stored measurement is joined with the history entry of the version that was measured,
 * so that later edits show as stale. Both ways end in the same shape, and a covenant that neither
 * answers gets null.
 */
import { marginOf } from '#shared/banka/kovenant/measure.ts';
import type { Covenant, LastMeasurement } from '#shared/contracts/banka/covenants.ts';
import { D, decimalText } from '#shared/money/decimal.ts';
import { findRatioDefinition } from '#shared/oran/library/library.ts';
import { readDecimal } from '#shared/text/display.ts';
import { storedJson } from '#shared/wire/parse-json.ts';
import { latestRunsForCompanies } from '../../db/stores/analiz/analysis-runs.ts';
import { type DatedMeasurement, listLastMeasurements } from '../../db/stores/banka/covenant-measurements.ts';
import type { CovenantRow } from '../../db/stores/banka/covenants.ts';
import { listHistoryOfTable } from '../../db/stores/history.ts';
import type { DebtReader } from '../../oran/advanced/debt-service.ts';
import { type LatestMeasure, measureCovenants } from './measure.ts';

/**
 * Compares parsed numbers instead of stored text, so that a different spelling of the same
 * threshold doesn't count as a change.
 */
const sameNumber = (a: string | null, b: string | null) => String(readDecimal(a)) === String(readDecimal(b));

/** `then` is the covenant as it stood when it was measured; the measurement itself tells only the base that was used. */
function lastMeasurementOf(
  now: CovenantRow,
  then: Partial<CovenantRow>,
  measured: DatedMeasurement,
): LastMeasurement {
  // The defaults apply when no history entry was found and `then` is empty: metric and operator
  // then count as unchanged, and the base that was used stands for the base that was asked for.
  const { metricCode = now.metricCode, operator = now.operator, basis: askedBasis = measured.basis } = then;
  const { value, threshold, warnBufferPct } = measured;
  // The margin rests on the operator and threshold of the time of measuring; today's row serves
  // only to decide whether that is stale.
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
    leftOut: null,
  };
}

function measuredToday({ covenant, run, measurement }: LatestMeasure): LastMeasurement | null {
  if (!run || !measurement) return null;
  const { metricCode, operator, threshold, warnBufferPct } = covenant;
  const { value, result, basis, leftOut } = measurement;
  return {
    runId: run.id,
    runNo: run.runNo,
    periodLabel: run.periodLabel,
    measuredAt: run.finishedAt ?? run.createdAt,
    value: value?.toFixed(6) ?? null,
    unit: findRatioDefinition(metricCode)?.unit ?? null,
    result,
    metricCode,
    operator,
    threshold,
    warnBufferPct,
    basis,
    stale: false,
    margin: value && decimalText(marginOf(value, operator, D(threshold))),
    leftOut,
  };
}

/** An active covenant is measured on its company's latest analysis; of another one the last stored measurement stands. */
export function covenantListItems(reader: DebtReader, rows: readonly CovenantRow[]): Covenant[] {
  const { db } = reader;
  const companyIds = [...new Set(rows.map(({ companyId }) => companyId))];
  const runs = latestRunsForCompanies(db, companyIds);
  const today = new Map(
    measureCovenants(reader, companyIds, (companyId) => runs.get(companyId)?.run).map((one) => [
      one.covenant.id,
      measuredToday(one),
    ]),
  );
  // Active covenants are kept out of this lookup on purpose: finding nothing in `last` is what
  // sends a row to `today`.
  const ids = rows.filter(({ status }) => status !== 'aktif').map((row) => row.id);
  const last = listLastMeasurements(db, ids);
  // A measurement names a covenant and its version, so the key needs both: 'x:2' and 'x:3' are
  // different rules of one covenant.
  const versions = new Map(
    listHistoryOfTable(db, 'covenants', ids).map((row) => [
      `${row.recordId}:${row.version}`,
      row.payloadJson,
    ]),
  );
  return rows.map((row) => {
    const measured = last.get(row.id);
    if (!measured) return { ...row, lastMeasurement: today.get(row.id) ?? null };
    const then = storedJson<CovenantRow>(versions.get(`${row.id}:${measured.covenantVersion}`) ?? null);
    return { ...row, lastMeasurement: lastMeasurementOf(row, then ?? {}, measured) };
  });
}
