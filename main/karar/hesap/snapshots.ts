// The frozen revisions of a saved calculation: what it said, and by which versions of the law.

import { z } from 'zod';
import type { InputOf } from '#shared/contracts/define.ts';
import {
  type CalcSnapshot,
  uyumHesapAnlikGoruntuler,
  uyumHesapYenidenHesapla,
} from '#shared/contracts/karar/hesap.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { hesapRequestSchema } from '#shared/karar/hesap/inputs.ts';
import {
  diffSnapshots,
  type SnapshotDiff,
  type SnapshotSide,
  snapshotDiffSchema,
  snapshotParameterSchema,
} from '#shared/karar/hesap/kayit/snapshot-diff.ts';
import { collectSources, type HesapSonuc, headlineOf, storedHesapSonuc } from '#shared/karar/hesap/result.ts';
import { PARAMETER_STATE_KIND_LABELS } from '#shared/parametre/versions.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { sharedDataOf } from '../../db/shared-data.ts';
import {
  type CalcSnapshotRow,
  insertCalcSnapshot,
  listCalcSnapshotsOf,
} from '../../db/stores/karar/calc-snapshots.ts';
import type { CalculationRow } from '../../db/stores/karar/calculations.ts';
import { userNames } from '../../db/stores/users/users.ts';
import { lawChanges } from '../../parametre/law-changes.ts';
import { sha256Of } from '../../parametre/packages/package-file.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { computeHesap, ledgerParameters, requireComputed } from './compute.ts';
import { requireCalculation, storedInput, storedSources } from './records.ts';

/**
 * Stored with each snapshot and used again to find them. If the two uses differed, ensureBaseline
 * would find nothing and insert another baseline.
 */
const CALC_SOURCE_TABLE = 'calculations';

export function registerSnapshotHandlers(router: Router): void {
  router.handle(uyumHesapAnlikGoruntuler, ({ calculationId }, ctx) => {
    const names = userNames(ctx.db);
    // Reading can write here: a calculation without snapshots gets its baseline the first time
    // they are asked for. Access to the company is checked before that.
    const snapshots = ensureBaseline(ctx, requireCalculation(ctx, calculationId));
    return { calculationId, snapshots: snapshots.map((row) => toSnapshotDto(row, names)) };
  });
  router.handle(uyumHesapYenidenHesapla, recompute);
}

/**
 * Adds to each parameter of a result the state and package version that the ledger shows now.
 * Value, validity and status are taken from the result itself. State and package version are null
 * where the parameter has no id or its version is not in the ledger. Once stored in a snapshot,
 * these entries no longer follow the ledger.
 */
function parameterRefsOf(ctx: HandlerContext, { parameters }: HesapSonuc) {
  const ledger = new Map(ledgerParameters(ctx).map((version) => [version.id, version]));
  return parameters.map(({ code, value, validFrom, status, parameterId }) => {
    const row = parameterId ? ledger.get(parameterId) : undefined;
    return {
      code,
      value,
      validFrom,
      status,
      parameterId,
      state: row?.state ?? null,
      packageVersion: row?.packageVersion ?? null,
    };
  });
}

/**
 * Adds one revision and changes none. The input comes from the saved calculation, but the result
 * is the one passed in, which in a recomputation differs from the row's own resultJson.
 */
export function createCalcSnapshot(
  ctx: HandlerContext,
  calculation: CalculationRow,
  result: HesapSonuc,
  reason: string,
  diff?: SnapshotDiff,
): CalcSnapshotRow {
  // Kept in a variable so that the hash is taken over exactly the text that is stored.
  const resultJson = canonicalJson(result);
  return insertCalcSnapshot(ctx.repo, {
    sourceTable: CALC_SOURCE_TABLE,
    sourceId: calculation.id,
    companyId: calculation.companyId,
    calcKind: calculation.kind,
    asOf: result.asOf,
    engineVersion: result.engineVersion,
    inputJson: calculation.inputJson,
    documentLinksJson: canonicalJson(collectSources(result)),
    parameterRefsJson: canonicalJson(parameterRefsOf(ctx, result)),
    resultJson,
    resultHash: sha256Of(resultJson),
    diffJson: diff ? canonicalJson(diff) : null,
    reason,
  });
}

/**
 * Returns at least one snapshot, as the tuple type says, so callers can use the first without a
 * check.
 */
function ensureBaseline(
  ctx: HandlerContext,
  calculation: CalculationRow,
): [CalcSnapshotRow, ...CalcSnapshotRow[]] {
  const [first, ...later] = listCalcSnapshotsOf(ctx.db, CALC_SOURCE_TABLE, calculation.id);
  if (first) return [first, ...later];
  // The baseline is built from the stored result and not computed anew, so it says what was saved
  // even if the law has changed since. Without a readable result there is nothing to freeze, and
  // the call fails before any insert.
  const result = storedHesapSonuc(calculation.resultJson);
  if (!result)
    throw new ZvError('DOGRULAMA', 'Bu kaydın sonucu okunamadığı için anlık görüntü oluşturulamadı.');
  return [
    createCalcSnapshot(
      ctx,
      calculation,
      result,
      'Kayıttaki sonuçtan türetildi (kayıt, anlık görüntü özelliğinden önce alınmıştı).',
    ),
  ];
}

/**
 * A single entry that does not fit empties the whole list, so the snapshot then shows no
 * parameters instead of failing.
 */
const refsSchema = z.array(snapshotParameterSchema).catch([]);
const storedRefs = (row: CalcSnapshotRow) => refsSchema.parse(parseJson(row.parameterRefsJson));

/**
 * An unreadable result counts as one without figures. Value and status are lifted out of the
 * nested figure, the flat shape that the diff compares.
 */
const figuresOf = (result: HesapSonuc | null): SnapshotSide['figures'] =>
  (result?.figures ?? []).map(({ key, label, format, currency, figure }) => ({
    key,
    label,
    format,
    currency,
    value: figure.value,
    status: figure.status,
  }));

/**
 * Brings a stored revision into the shape that recompute also builds for its new result, so the
 * two can be compared.
 */
const sideOf = (row: CalcSnapshotRow): SnapshotSide => ({
  ...row,
  figures: figuresOf(storedHesapSonuc(row.resultJson)),
  parameters: storedRefs(row),
});

/**
 * Prepares a stored revision for display. A parameter's state is replaced by its label, and a null
 * state gets a text of its own. The headline is null if the result cannot be read, and the diff
 * summary is null for a revision stored without a diff, such as the baseline.
 */
function toSnapshotDto(row: CalcSnapshotRow, names: ReadonlyMap<string, string>): CalcSnapshot {
  const result = storedHesapSonuc(row.resultJson);
  return {
    ...row,
    createdByName: row.createdBy && (names.get(row.createdBy) ?? 'Bilinmeyen kullanıcı'),
    parameters: storedRefs(row).map(({ state, ...ref }) => ({
      ...ref,
      stateLabel: state ? PARAMETER_STATE_KIND_LABELS[state] : 'Durum kaydı yok',
    })),
    documentLinks: storedSources(row.documentLinksJson),
    headline: (result && headlineOf(result)) ?? null,
    diffSummary: snapshotDiffSchema.safeParse(parseJson(row.diffJson ?? '')).data?.summary ?? null,
  };
}

/** On the rule date of the last revision, with today's ledger and engine. */
function recompute({ calculationId, reason }: InputOf<typeof uyumHesapYenidenHesapla>, ctx: HandlerContext) {
  const calculation = requireCalculation(ctx, calculationId);
  const { kind, companyId } = calculation;
  const [baseline, ...later] = ensureBaseline(ctx, calculation);
  // Relies on the snapshots being listed from oldest to newest. With the baseline alone, that is
  // the one compared against.
  const previous = later.at(-1) ?? baseline;
  const request = hesapRequestSchema.safeParse({ kind, input: storedInput(calculation.inputJson) }).data;
  if (!request) throw new ZvError('DOGRULAMA', 'Bu kaydın girdisi okunamadı; hesabı yeniden yapıp kaydedin.');
  // Taking the date from the previous revision passes the same rule date on from one to the next.
  // What differs then comes from the ledger, the rates or the engine, and not from the passing of
  // time.
  const result = requireComputed(computeHesap(ctx, request, { companyId, asOf: previous.asOf }));
  // The earlier revision goes first and the new result second; swapped, an added parameter would
  // be reported as removed.
  const diff = diffSnapshots(sideOf(previous), {
    ...result,
    figures: figuresOf(result),
    parameters: parameterRefsOf(ctx, result),
  });
  // A revision is stored even when the diff is identical, as proof that it was looked at again.
  // The saved calculation keeps its own result.
  const row = createCalcSnapshot(ctx, calculation, result, reason, diff);
  auditRecord(ctx, {
    table: 'calc_snapshots',
    id: row.id,
    companyId,
    after: { calculationId, revision: row.revision, identical: diff.identical },
    reason,
  });
  // The reasons are added after the snapshot was written, so they are part of the answer but not
  // of the stored diff.
  const reasonOf = lawChanges.get().reasons(sharedDataOf(ctx.db));
  // A parameter that dropped out has no after and so gets no reason. Where the new version has no
  // start of validity, the reason is looked up for the rule date of the result.
  const parameters = diff.parameters.map((change) => ({
    ...change,
    mevzuatGerekcesi: change.after && reasonOf(change.code, change.after.validFrom ?? result.asOf),
  }));
  return { snapshot: toSnapshotDto(row, userNames(ctx.db)), diff: { ...diff, parameters } };
}
