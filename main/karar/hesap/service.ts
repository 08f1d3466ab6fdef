/*
 * Connects the calculation contracts to the router and holds the handlers that save, list, archive
 * and pin. Tool requests are computed and returned, whereas saving computes first and then writes
 * the row, its audit record and its first snapshot, in that order. The handlers that change a row
 * load it through requireCalculation, which checks access to its company, and answer with the row
 * as calculationMapper reads it. Comparison, PDF and snapshots are registered here too but live in
 * their own modules.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import { idSchema } from '#shared/contracts/fields.ts';
import {
  hesapArsivle,
  hesapGetir,
  hesapKarsilastir,
  hesapKaydet,
  hesapListe,
  hesapPdf,
  hesapSabitle,
  hesapToolContracts,
} from '#shared/contracts/karar/hesap.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { hesapRequestSchema } from '#shared/karar/hesap/inputs.ts';
import { HESAP_KIND_LABELS } from '#shared/karar/hesap/kinds.ts';
import { collectSources, storedHesapSonuc, summaryOf } from '#shared/karar/hesap/result.ts';
import { basisJson } from '#shared/money/settled.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { calculations } from '../../db/schema/index.ts';
import { listCalculations } from '../../db/stores/karar/calculations.ts';
import { offerOwnDocument } from '../../rapor/definitions/own-documents.ts';
import { judgeSettled } from '../../rapor/definitions/settled-records.ts';
import { finishOutput, type OutputChoice } from '../../rapor/output/save.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { auditRecord, changeStatus, requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { compare } from './compare.ts';
import { computeHesap, requireComputed } from './compute.ts';
import { hesapSheet, prepareHesapPdf } from './pdf.ts';
import { calculationMapper, requireCalculation } from './records.ts';
import { basisOfRequest, outdatedResult } from './settled.ts';
import { createCalcSnapshot, registerSnapshotHandlers } from './snapshots.ts';

const TABLE = 'calculations';
const SAVED = 'Hesap kaydedildi';

export function registerHesapService(router: Router, deps: ServiceDeps): void {
  // Uses the same judgement that marks a result on reading, so both give the same reason. It
  // yields null while the saved result still holds.
  judgeSettled(calculations, ({ db }, row) => outdatedResult(db, row, storedHesapSonuc(row.resultJson)));
  offerOwnDocument('hesap', hesapPdf, (input, ctx) => hesapSheet(input, ctx).document);

  // A tool's contract fixes the kind, which its input does not carry, so the two are joined and
  // parsed as one request. A companyId that is absent or no valid id becomes undefined, and the
  // computation runs without a company. Nothing is saved in this loop.
  for (const { kind, contract } of hesapToolContracts)
    router.handle(contract, (input, ctx) =>
      computeHesap(ctx, hesapRequestSchema.parse({ kind, input }), {
        companyId: idSchema.safeParse(input.companyId).data,
      }),
    );
  router.handle(hesapKaydet, save);
  router.handle(hesapListe, list);
  router.handle(hesapGetir, ({ id }, ctx) => calculationMapper(ctx)(requireCalculation(ctx, id)));
  router.handle(hesapArsivle, setStatus);
  router.handle(hesapSabitle, pin);
  router.handle(hesapKarsilastir, compare);
  // The document is built and rendered in prepare. The handler gets the choice that came of it, or
  // null, and does no more than finish it.
  router.handle(hesapPdf, (_, ctx, choice: OutputChoice | null) => finishOutput(ctx, deps, choice), {
    prepare: (input, ctx) => prepareHesapPdf(input, ctx, deps),
  });
  registerSnapshotHandlers(router);
}

/** Stores what is computed now, never a result that the window holds. */
function save(
  { companyId, title, note, pinned, request, asOf }: InputOf<typeof hesapKaydet>,
  ctx: HandlerContext,
) {
  // A calculation may belong to no company; if it names one, that company has to be active before
  // anything is computed.
  if (companyId) requireActiveCompany(ctx, companyId);
  // Computed before the first write, so a throw here leaves no row, audit record or snapshot
  // behind.
  const result = requireComputed(computeHesap(ctx, request, { companyId, asOf }));
  const { kind, input } = request;
  // basisJson records the cheque or the offers behind the request as they stand now.
  // outdatedResult later builds the same text from the records of that day and compares the two.
  const row = saveWithHistory(
    calculations,
    {
      companyId: companyId ?? null,
      kind,
      title,
      note,
      pinned,
      inputJson: canonicalJson(input),
      resultJson: canonicalJson(result),
      basisJson: basisJson(basisOfRequest(ctx.db, companyId ?? null, request)),
      sourcesJson: canonicalJson(collectSources(result)),
    },
    ctx.repo,
    SAVED,
  );
  // Written as code, start of validity and status, with 'yok' in the middle where there is no
  // start.
  const parameters = result.parameters.map(
    ({ code, validFrom, status }) => `${code}:${validFrom ?? 'yok'}:${status}`,
  );
  auditRecord(ctx, {
    table: TABLE,
    id: row.id,
    companyId: row.companyId,
    after: { kind, title, input, summary: summaryOf(result), parameters },
  });
  // Needs the id of the stored row, so it comes after the save. It carries no diff, since there is
  // no earlier revision to compare with.
  createCalcSnapshot(ctx, row, result, SAVED);
  return calculationMapper(ctx)(row);
}

function list(
  { companyId, includeArchived, search, limit, ...filter }: InputOf<typeof hesapListe>,
  ctx: HandlerContext,
) {
  const sought = normalizeForSearch(search);
  // The search also looks at the summary and the company's name, which exist only after mapping.
  // It therefore has to map every row in reach before the final slice cuts the matches down to the
  // limit. An empty statuses list asks for no restriction by status.
  return listCalculations(ctx.db, {
    ...filter,
    // What is sought may be older than the newest.
    limit: sought ? -1 : limit,
    companyIds: companyIdsInReach(ctx, companyId),
    statuses: includeArchived ? [] : ['aktif'],
  })
    .map(calculationMapper(ctx))
    .filter(({ title, kind, summary, companyName }) =>
      normalizeForSearch([title, HESAP_KIND_LABELS[kind], summary, companyName].join(' ')).includes(sought),
    )
    .slice(0, limit);
}

function setStatus({ id, ...change }: InputOf<typeof hesapArsivle>, ctx: HandlerContext) {
  const current = requireCalculation(ctx, id);
  const { companyId } = current;
  // Only the way back to active needs an active company, so a calculation can still be archived
  // after its company was.
  if (companyId && change.status === 'aktif') requireActiveCompany(ctx, companyId);
  const row = changeStatus(ctx, calculations, current, change, ['aktif']);
  auditRecord(ctx, {
    table: TABLE,
    id,
    companyId,
    action: 'status',
    before: { status: current.status },
    after: { status: row.status },
    reason: change.reason,
  });
  return calculationMapper(ctx)(row);
}

function pin({ id, version, pinned }: InputOf<typeof hesapSabitle>, ctx: HandlerContext) {
  const current = requireCalculation(ctx, id);
  // Stops before the write, so a request that changes nothing adds neither a history entry nor an
  // audit record.
  if (current.pinned === pinned)
    throw new ZvError('DOGRULAMA', pinned ? 'Kayıt zaten sabitlenmiş.' : 'Kayıt zaten sabitlenmemiş.');
  // The version is the caller's. Taking current.version instead would hide that the caller was
  // looking at an older row.
  const row = saveWithHistory(
    calculations,
    { id, version, pinned },
    ctx.repo,
    pinned ? 'Hesap sabitlendi' : 'Sabitleme kaldırıldı',
  );
  auditRecord(ctx, {
    table: TABLE,
    id,
    companyId: row.companyId,
    before: { pinned: current.pinned },
    after: { pinned },
  });
  return calculationMapper(ctx)(row);
}
