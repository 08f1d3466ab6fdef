/*
 * Answers the cheque requests: listing, summing, entering, correcting and changing status. A write
 * first loads or guards the record and runs its checks, which throw before anything is saved. It
 * then goes through the shared history and audit helpers, so that the stored row and its audit
 * entry are written by the same call. Single cheques leave as `chequeDto` results reckoned from
 * the context's day, while the summary gives totals alone.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  chequesCreate,
  chequesList,
  chequesSetStatus,
  chequesSummary,
  chequesUpdate,
} from '#shared/contracts/nakit/cheques.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { chequeSummary } from '#shared/nakit/daily/totals.ts';
import {
  CHEQUE_DIRECTION_LABELS,
  CHEQUE_STATUS_LABELS,
  CHEQUE_STATUSES_BY_DIRECTION,
  chequeMoney,
  isOpenCheque,
  OPEN_CHEQUE_STATUSES,
} from '#shared/nakit/records/cheques.ts';
import { toEngineCheque } from '#shared/nakit/records/engine-records.ts';
import { cappedFigures } from '#shared/wire/capped-figures.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { cheques } from '../../db/schema/index.ts';
import { type ChequeRow, findActiveCheque, listCheques } from '../../db/stores/nakit/cheques.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { requireActiveCompany, requireOwned } from '../../router/guards.ts';
import { onlyPostpones } from '../../router/month-check.ts';
import type { Router } from '../../router/router.ts';
import { chequeDto } from './dtos.ts';
import { auditSaved, auditStatus, changeRecordStatus, settledDay } from './record-writes.ts';

export function registerChequeService(router: Router): void {
  router.handle(chequesList, list);
  router.handle(chequesSummary, summary);
  router.handle(chequesCreate, create);
  router.handle(chequesUpdate, update);
  // `setChequeStatus` gives back the stored row, so that other callers can work with it; only this
  // route adds the days left.
  router.handle(chequesSetStatus, (input, ctx) =>
    chequeDto(setChequeStatus(input, ctx), localDateIso(ctx.nowDate)),
  );
}

function list({ companyId, direction, status, openOnly }: InputOf<typeof chequesList>, ctx: HandlerContext) {
  const today = localDateIso(ctx.nowDate);
  // `openOnly` outranks `status`: a request with both gets the open statuses.
  return listCheques(ctx.db, {
    companyIds: companyIdsInReach(ctx, companyId),
    direction,
    statuses: openOnly ? OPEN_CHEQUE_STATUSES : status && [status],
  }).map((row) => chequeDto(row, today));
}

function summary({ companyId }: InputOf<typeof chequesSummary>, ctx: HandlerContext) {
  const held = listCheques(ctx.db, {
    companyIds: companyIdsInReach(ctx, companyId),
    statuses: OPEN_CHEQUE_STATUSES,
  });
  return cappedFigures(chequeSummary(held.map(toEngineCheque)));
}

function validate(ctx: HandlerContext, cheque: InputOf<typeof chequesCreate>, editedId?: string): void {
  // The dates are compared as text, which holds while both are ISO dates. A cheque due on its day
  // of issue passes, and one without an issue date skips the check.
  if (cheque.issueDate && cheque.dueDate < cheque.issueDate)
    throw fieldError('dueDate', 'Vade tarihi düzenleme tarihinden önce olamaz.');
  // `update` hands over the cheque's own id, or a correction that keeps the number would meet the
  // cheque itself as a duplicate.
  if (findActiveCheque(ctx.db, cheque, editedId))
    throw fieldError('chequeNo', 'Bu yön, banka ve numaralı başka bir çek zaten kayıtlı.');
}

function create(input: InputOf<typeof chequesCreate>, ctx: HandlerContext) {
  requireActiveCompany(ctx, input.companyId);
  validate(ctx, input);
  const cheque = saveWithHistory(cheques, input, ctx.repo);
  auditSaved(ctx, 'cheques', cheque);
  return chequeDto(cheque, localDateIso(ctx.nowDate));
}

function update(input: InputOf<typeof chequesUpdate>, ctx: HandlerContext) {
  const before = requireOwned(ctx, cheques, input, 'Çek');
  if (!isOpenCheque(before))
    throw new ZvError(
      'DOGRULAMA',
      'Yalnız portföydeki çek düzeltilebilir. Sonuçlanan çeki önce portföye döndürün.',
    );
  // The statuses a cheque may take depend on its direction, so the direction stays as it was
  // entered.
  if (input.direction !== before.direction)
    throw fieldError(
      'direction',
      'Çekin yönü değiştirilemez. Yanlış girildiyse çeki arşive alıp doğru yönle yeniden girin.',
    );
  validate(ctx, input, before.id);
  // Merely putting off the due date is let through without asking for the month. Any other change
  // needs the month of the stored due date to be open.
  if (!onlyPostpones(before, input)) ctx.assertMonthOpen(before.companyId, before.dueDate);
  const after = saveWithHistory(cheques, input, ctx.repo);
  auditSaved(ctx, 'cheques', after, before);
  return chequeDto(after, localDateIso(ctx.nowDate));
}

export function setChequeStatus(input: InputOf<typeof chequesSetStatus>, ctx: HandlerContext): ChequeRow {
  const before = requireOwned(ctx, cheques, input, 'Çek');
  // Narrows the direction to the two keys of the status table; whatever isn't 'yazilan' is held to
  // the rules of 'alinan'.
  const direction = before.direction === 'yazilan' ? 'yazilan' : 'alinan';
  if (!CHEQUE_STATUSES_BY_DIRECTION[direction].includes(input.status))
    throw new ZvError(
      'DOGRULAMA',
      `${CHEQUE_DIRECTION_LABELS[direction]} "${CHEQUE_STATUS_LABELS[input.status]}" durumuna alınamaz.`,
    );
  const settledOn = settledDay(ctx, before, chequeMoney(before), chequeMoney(input), input.settledOn);
  // While a cheque lay in the archive, its direction, bank and number may have been entered anew.
  // Bringing it back would then leave two active cheques alike, so the search runs before the
  // status is written.
  if (before.status === 'arsiv' && input.status !== 'arsiv' && findActiveCheque(ctx.db, before, before.id))
    throw new ZvError(
      'DOGRULAMA',
      'Aynı yön, banka ve numarayla başka bir aktif çek kaydı var; arşivdeki çek yeniden etkinleştirilemez.',
    );
  // The day worked out by `settledDay` replaces the one in the input.
  const after = changeRecordStatus(ctx, cheques, before, { ...input, settledOn }, ['arsiv']);
  auditStatus(ctx, 'cheques', before, after, input.reason);
  return after;
}
