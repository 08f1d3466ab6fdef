/*
 * Freezes the calculated state of a file as a numbered snapshot and lists the snapshots taken so
 * far. Freezing builds the state for today, validates it, stores it as canonical JSON with its
 * inputs, document links and parameters, and writes an audit record. Both operations require the
 * file within the company first and read their answer through the same function, so a fresh
 * snapshot looks just as it does in the list.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import { dosyaDurumuSchema } from '#shared/contracts/tesvik/doviz/file-state.ts';
import type { DdAnlik, dovizAnliklar, dovizDondur } from '#shared/contracts/tesvik/doviz/operations.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { DOVIZ_DONUSUM_HESAP_SURUMU } from '#shared/tesvik/doviz/destek.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { insertCalcSnapshot, listCalcSnapshotHeads } from '../../db/stores/karar/calc-snapshots.ts';
import { userNames } from '../../db/stores/users/users.ts';
import { sha256Of } from '../../parametre/packages/package-file.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { requireFile } from './access.ts';
import { buildDurum } from './file-state.ts';

const DD_ANLIK_KAYNAK_TABLOSU = 'dd_files';

/**
 * Turns the stored rows into the form shown to users, newest first. The state is the stateLabel
 * taken from the stored result, and it is null when that result can't be read. A snapshot without
 * an author keeps its empty value, while an author whose name isn't found is shown as an unknown
 * user.
 */
function snapshotsOf({ db }: HandlerContext, fileId: string): DdAnlik[] {
  const names = userNames(db);
  return listCalcSnapshotHeads(db, DD_ANLIK_KAYNAK_TABLOSU, [fileId], 'stateLabel')
    .reverse()
    .map(({ sourceId: _, field, engineVersion, createdBy, ...row }) => ({
      ...row,
      createdByName: createdBy && (names.get(createdBy) ?? 'Bilinmeyen kullanıcı'),
      state: field,
      calculationVersion: engineVersion,
    }));
}

export function freezeFile(
  { companyId, fileId, reason }: InputOf<typeof dovizDondur>,
  ctx: HandlerContext,
): DdAnlik {
  // Taken once, so that the calculation and the stored date refer to the same day.
  const asOf = todayOf(ctx);
  // Parsing checks the state against its contract before anything is written; a state that doesn't
  // fit throws and leaves no snapshot behind.
  const state = dosyaDurumuSchema.parse(buildDurum(ctx.db, requireFile(ctx, companyId, fileId), asOf));
  const { file, position, transactions, limitEntries, parameterStatus } = state;
  // The same text is stored and hashed, so the hash can be checked against the row. Canonical JSON
  // keeps the order of keys from affecting it: two freezes of an unchanged file on one day agree.
  const resultJson = canonicalJson(state);
  // The inputs are copied field by field, so later corrections of items or sales don't alter what
  // the snapshot says it was based on. Document links hold just the checklist rows that have a
  // record; the open ones still appear in the result.
  const row = insertCalcSnapshot(ctx.repo, {
    sourceTable: DD_ANLIK_KAYNAK_TABLOSU,
    sourceId: fileId,
    companyId,
    calcKind: 'doviz-donusum',
    asOf,
    engineVersion: DOVIZ_DONUSUM_HESAP_SURUMU,
    inputJson: canonicalJson({
      file,
      items: position.items.map(
        ({ id, kind, currency, amountMinor, rate, rateUnit, valuationDate, source }) => ({
          id,
          kind,
          currency,
          amountMinor,
          rate,
          rateUnit,
          valuationDate,
          source,
        }),
      ),
      transactions: transactions.map(
        ({ id, kind, state, saleDate, currency, amountMinor, rate, rateUnit, reference }) => ({
          id,
          kind,
          state,
          saleDate,
          currency,
          amountMinor,
          rate,
          rateUnit,
          reference,
        }),
      ),
      limitEntries,
    }),
    documentLinksJson: canonicalJson(
      transactions.flatMap(({ id: transactionId, documents }) =>
        documents
          .filter(({ recordId }) => recordId)
          .map(({ code, state, reference }) => ({ transactionId, code, state, reference })),
      ),
    ),
    parameterRefsJson: canonicalJson(
      parameterStatus.map(({ code, value, validFrom, durum }) => ({ code, value, validFrom, status: durum })),
    ),
    resultJson,
    resultHash: sha256Of(resultJson),
    diffJson: null,
    reason,
  });
  auditRecord(ctx, {
    table: 'calc_snapshots',
    id: row.id,
    companyId,
    after: { fileId, revision: row.revision, state: state.state },
    reason,
  });
  // Read back after the insert, relying on the newest-first order of snapshotsOf. An empty list
  // here would mean that the row just written can't be found, hence the internal error.
  const [newest] = snapshotsOf(ctx, fileId);
  if (!newest) throw new ZvError('IC_HATA');
  return newest;
}

export function listSnapshots(
  { companyId, fileId }: InputOf<typeof dovizAnliklar>,
  ctx: HandlerContext,
): DdAnlik[] {
  // Called for its check alone: it stops the listing when the file isn't one of this company's.
  requireFile(ctx, companyId, fileId);
  return snapshotsOf(ctx, fileId);
}
