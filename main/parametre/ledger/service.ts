/*
 * Connects the ledger's contracts to their handlers and answers two reads itself: the list of
 * versions and the history of one code. The list goes through readLedger, which loads the rows and
 * derives what depends on several of them, and then through toParameterDto row by row. The history
 * reads the same rows for their ids, fetches the events recorded for those ids and takes from each
 * stored payload how the version looked at that moment. The writes and checks live in the
 * neighbouring modules and are only registered here.
 */
import { z } from 'zod';
import type { InputOf } from '#shared/contracts/define.ts';
import {
  parametreAyar,
  parametreAyarKaydet,
  parametreDuzenle,
  parametreDuzenlemeGeriAl,
  parametreEkle,
  parametreGecmis,
  parametreKaynakGuncelle,
  parametreKontrol,
  parametreler,
  parametreOnayla,
  parametrePasifeAl,
  parametreTopluOnayla,
  parametreYerlesigeDon,
} from '#shared/contracts/parametre/defter.ts';
import { enteredByLabel } from '#shared/parametre/ledger/authors.ts';
import { PARAMETER_STATUSES } from '#shared/parametre/record-values.ts';
import { listLegalParameterHistory } from '../../db/stores/parametre/legal-parameters.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { addVersion, editParameter, updateSourceRecord } from './entries.ts';
import { checkLedger } from './health-check.ts';
import { buildPolicy, savePolicy } from './policy.ts';
import { approve, approveMany, passivate, returnToBuiltIn, undoEdit } from './status-changes.ts';
import { readLedger, toParameterDto, viewerOf } from './view.ts';

export function registerParameterHandlers(router: Router): void {
  router.handle(parametreler, listVersions);
  router.handle(parametreEkle, addVersion);
  router.handle(parametreOnayla, approve);
  router.handle(parametreTopluOnayla, approveMany);
  router.handle(parametrePasifeAl, passivate);
  router.handle(parametreGecmis, listHistory);
  // buildPolicy takes the database alone, so this wrapper drops the input and the rest of the
  // context.
  router.handle(parametreAyar, (_input, { db }) => buildPolicy(db));
  router.handle(parametreAyarKaydet, savePolicy);
  router.handle(parametreDuzenle, editParameter);
  router.handle(parametreDuzenlemeGeriAl, undoEdit);
  router.handle(parametreYerlesigeDon, returnToBuiltIn);
  router.handle(parametreKontrol, checkLedger);
  router.handle(parametreKaynakGuncelle, updateSourceRecord);
}

/**
 * Ledger and viewer are built once for the whole list, because conflicts and the version in force
 * depend on a row's siblings and not on the row alone.
 */
function listVersions(input: InputOf<typeof parametreler>, ctx: HandlerContext) {
  const { rows, ledger } = readLedger(ctx, input);
  const viewer = viewerOf(ctx);
  return rows.map((row) => toParameterDto(row, ledger, viewer));
}

/**
 * Each field falls back to null by itself, so a payload without a field, or with a status outside
 * the enum, still gives a history line. Text that isn't JSON still throws in JSON.parse.
 */
const pastVersion = z.object({
  validFrom: z.string().nullable().catch(null),
  value: z.string().nullable().catch(null),
  status: z.enum(PARAMETER_STATUSES).nullable().catch(null),
});

/**
 * For a status change the label comes from the status in the payload: 'pasif' reads as a
 * withdrawal, anything else as an approval.
 */
function actionLabelOf(action: string, status: string | null): string {
  if (action === 'create') return 'Eklendi';
  if (action !== 'status') return 'Güncellendi';
  return status === 'pasif' ? 'Pasife alındı' : 'Onaylandı';
}

function listHistory({ code }: InputOf<typeof parametreGecmis>, ctx: HandlerContext) {
  const { rows, ledger } = readLedger(ctx, { code });
  const events = listLegalParameterHistory(
    ctx.db,
    rows.map(({ id }) => id),
  );
  // toReversed copies, so the store's array keeps its order while the answer runs the other way.
  return events.toReversed().map(({ id, changedAt, changedBy, action, version, reason, payloadJson }) => {
    const past = pastVersion.parse(JSON.parse(payloadJson));
    // An event without a user is shown as made by the system.
    const byName = changedBy ? enteredByLabel(ledger.users, changedBy) : 'Sistem';
    return {
      id,
      at: changedAt,
      byName,
      actionLabel: actionLabelOf(action, past.status),
      version,
      reason,
      ...past,
    };
  });
}
