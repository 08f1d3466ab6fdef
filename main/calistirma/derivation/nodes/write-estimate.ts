/*
 * Stores computed estimates as derived declarations of one company and period, and archives those
 * that the current data no longer yields. `replaceEstimates` writes first and withdraws
 * afterwards, because the ids of what it wrote decide which live estimates stay.
 * `beyannameGuncelMi` and `tahminGeriGelmeli` read the `beyannameler` in a run's detail to tell
 * whether its estimates are still in place or have to come back. `noEstimateOutput` turns a
 * refusal to estimate into the output of a node.
 */
import type { ComputedEstimate, NoEstimate } from '#shared/beyanname/estimates/estimate.ts';
import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import { DECLARATION_TOTAL_FIELDS } from '#shared/beyanname/records/totals.ts';
import type { Figure } from '#shared/money/figure.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { toSourceRefDto } from '#shared/wire/figure-dto.ts';
import { appendAudit } from '../../../db/audit/log.ts';
import type { RepoContext } from '../../../db/history/save.ts';
import { replaceDeclarationLines } from '../../../db/stores/beyanname/declaration-lines.ts';
import { listDeclarations } from '../../../db/stores/beyanname/declarations.ts';
import {
  isEstimateRemovedByUser,
  liveDerivedDeclaration,
  realInPlaceOf,
  saveDerivedDeclaration,
} from '../../../db/stores/beyanname/estimates.ts';
import { setDeclarationStatus } from '../../../db/stores/beyanname/filing.ts';
import { type DerivationContext, type NodeOutput, type RunDetail, writeAsSystem } from '../node.ts';

export const TURET_KAYNAK_ETIKETI = 'Defterlerden hesaplanan tahmin';

/**
 * Kept in `derivedFromJson` and spread into the audit entry, so a written estimate can be traced
 * to one version of its source.
 */
export type DerivedFrom = ({ trialBalanceId: string } | { ledgerBatchId: string }) & { version: number };

export type WrittenEstimate = ReturnType<typeof tahminYaz>;

/**
 * `userId` stays null even when a user asked for the derivation. `after` depends on the caller:
 * the source of a written estimate, or the new status of an archived one.
 */
const audit = ({ db, now }: RepoContext, entityId: string, companyId: string, after: object) =>
  appendAudit(db, {
    at: now,
    userId: null,
    username: 'türetme',
    action: 'beyanname.turet',
    entityTable: 'declarations',
    entityId,
    companyId,
    after,
  });

function tahminYaz(
  repo: RepoContext,
  { company, period }: DerivationContext,
  from: DerivedFrom,
  estimate: ComputedEstimate,
) {
  const { kind, periodLabel, tutarlar, ayrinti, notlar } = estimate;
  // Applies one pick to the figures under their own keys, so totals, notes, statuses and sources
  // can be matched by field.
  const byField = <Value>(pick: (figure: Figure) => Value) =>
    Object.fromEntries(Object.entries(tutarlar).map(([key, figure]) => [key, pick(figure)]));
  // A figure without a value becomes undefined rather than zero; the lines below rely on that to
  // tell the two apart.
  const totals = byField(({ value }) => (value ? decimalToMinor(value) : undefined));
  const { durum, row } = saveDerivedDeclaration(
    repo,
    {
      companyId: company.id,
      periodId: period.id,
      periodEnd: period.endDate,
      kind,
      periodLabel,
      sourceLabel: TURET_KAYNAK_ETIKETI,
      totalsJson: canonicalJson(totals),
      detailJson: canonicalJson({
        ...ayrinti,
        notlar,
        alanNotlari: byField(({ note }) => note),
        alanDurumlari: byField(({ status }) => status),
        kaynaklar: byField(({ sources }) => sources.map(toSourceRefDto)),
        tahmini: true,
      }),
      derivedFromJson: canonicalJson(from),
    },
    'Mizandan tahmini beyanname hesaplandı',
  );
  // Any other outcome leaves the lines and the audit log alone. The id is still returned at the
  // end, which keeps `withdrawEstimates` from archiving that declaration.
  if (durum === 'yazildi' || durum === 'guncellendi') {
    // Lines follow the order of the kind's field table, not that of `tutarlar`. Only an undefined
    // total drops its line, and a figure whose key isn't in the table gets none, though it is part
    // of `totalsJson`.
    const lines = DECLARATION_TOTAL_FIELDS[kind].flatMap(({ key, label }) => {
      const amountMinor = totals[key];
      return amountMinor === undefined ? [] : { code: key, description: label, amountMinor };
    });
    replaceDeclarationLines(repo, row.id, lines, 'Mizandan tahmini beyanname satırları');
    audit(repo, row.id, company.id, { kind, periodLabel, ...from });
  }
  // With the statuses `kismi`, `kismi` and `eksik` among the figures, the result reports 2 partial
  // fields and 1 missing field.
  const count = (status: Figure['status']) =>
    Object.values(tutarlar).filter((figure) => figure.status === status).length;
  return {
    kind,
    periodLabel,
    durum,
    declarationId: row.id,
    kismiAlanlar: count('kismi'),
    eksikAlanlar: count('eksik'),
  };
}

/** Archives the period's live estimates of the kinds, but for those that were just written; tells whether any was. */
export const withdrawEstimates = (
  ctx: DerivationContext,
  kinds: readonly DeclarationKind[],
  kept: readonly WrittenEstimate[] = [],
): boolean =>
  writeAsSystem(ctx, (repo) => {
    const scope = { companyId: ctx.company.id, periodId: ctx.period.id };
    // Declarations of another status are not listed and so stay untouched. If a, b and c are live
    // and `kept` holds a and b, only c is archived; with the default empty `kept`, all three are.
    const stale = listDeclarations(repo.db, { ...scope, kinds, statuses: ['turetilmis'] }).filter(
      ({ id }) => !kept.some(({ declarationId }) => declarationId === id),
    );
    for (const { id, version, kind, periodLabel } of stale) {
      setDeclarationStatus(repo, id, version, 'arsiv', 'Dönemin güncel verisi bu tahmini artık vermiyor');
      audit(repo, id, scope.companyId, { kind, periodLabel, status: 'arsiv' });
    }
    return stale.length > 0;
  });

/** From now on these are the period's estimates of the kinds. */
export const replaceEstimates = (
  ctx: DerivationContext,
  kinds: readonly DeclarationKind[],
  from: DerivedFrom,
  estimates: readonly ComputedEstimate[],
): WrittenEstimate[] =>
  writeAsSystem(ctx, (repo) => {
    const written = estimates.map((estimate) => tahminYaz(repo, ctx, from, estimate));
    // Without estimates `written` is empty, so this archives all live estimates of the kinds in
    // the period.
    withdrawEstimates(ctx, kinds, written);
    return written;
  });

/** An estimate that gave way to a real declaration counts as in place. */
export const beyannameGuncelMi = (
  { db, company, period }: DerivationContext,
  { beyannameler = [] }: RunDetail,
): boolean =>
  beyannameler.every(
    ({ kind, periodLabel }) =>
      liveDerivedDeclaration(db, company.id, kind, periodLabel) ??
      realInPlaceOf(db, { companyId: company.id, periodId: period.id, kind, periodLabel }),
  );

/** Its real declaration was archived, or the period that had a better estimate lost its books. */
export const tahminGeriGelmeli = (
  { db, company, period }: DerivationContext,
  { beyannameler = [] }: RunDetail,
): boolean =>
  beyannameler.some(
    ({ kind, periodLabel }) =>
      !liveDerivedDeclaration(db, company.id, kind, periodLabel) &&
      !realInPlaceOf(db, { companyId: company.id, periodId: period.id, kind, periodLabel }) &&
      !isEstimateRemovedByUser(db, company.id, kind, periodLabel),
  );

/**
 * A missing source is reported as `uygulanmaz` and flagged with `kaynakGerekir`; other refusals
 * keep their own status. `kalici` is set either way, so the same input isn't tried again unless a
 * wish forces it.
 */
export const noEstimateOutput = (name: string, { durum, neden }: NoEstimate): NodeOutput =>
  durum === 'eksik'
    ? {
        durum: 'uygulanmaz',
        mesaj: `${name} türetilemedi. Kaynak gerekir: ${neden}`,
        neden,
        kalici: true,
        detay: { kaynakGerekir: true },
      }
    : { durum, mesaj: `${name} bu dönem için türetilmez: ${neden}`, neden, kalici: true };
