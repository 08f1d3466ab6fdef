/*
 * Keeps the payment promises of customers: entry, outcomes, archiving and the list with its plan
 * figures. A promise is open until an outcome closes it, and only an open one can be collected,
 * postponed or marked as broken. It may be linked to one expected collection of the cash plan,
 * which carries at most one open promise at a time and never more than its remaining amount. Users
 * and matched bank lines record outcomes through the same saveOutcome, differing only in how the
 * promise is fetched.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  tahsilatSozuArsivle,
  tahsilatSozuDurumIsle,
  tahsilatSozuEkle,
  tahsilatSozuKalemler,
  tahsilatSozuListe,
} from '#shared/contracts/musteri/tahsilat-sozu.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { bigIntToMinor, decimalToMinor } from '#shared/money/minor.ts';
import { cariOranlari } from '#shared/musteri/promise-keeping.ts';
import { promiseTotals, tutarlilikKontrolu } from '#shared/musteri/promise-plan.ts';
import { collectedByItem, isOpenPromise } from '#shared/nakit/promises/promise-pool.ts';
import { toEnginePromise } from '#shared/nakit/records/engine-records.ts';
import { OPEN_CASHFLOW_STATUSES } from '#shared/nakit/records/statuses.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { foldText, identityKey } from '#shared/text/folding.ts';
import { cappedFigures } from '#shared/wire/capped-figures.ts';
import type { Db } from '../../db/connection.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { collectionPromises } from '../../db/schema/index.ts';
import {
  type CollectionPromiseRow,
  listCollectionPromises,
} from '../../db/stores/musteri/collection-promises.ts';
import { bookedItems, listCashflowItems } from '../../db/stores/nakit/cashflow-items.ts';
import { auditSaved } from '../../nakit/records/record-writes.ts';
import { customerPromises } from '../../nakit/statements/lines.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import {
  assertCustomerAccess,
  assertWritableCompany,
  requireCompanyCustomer,
  requireRecord,
} from '../access.ts';
import { type ArchiveChange, setArchived } from '../archiving.ts';
import { promiseScanner } from './scanner.ts';
import { planContext, readHistory, sozDto, sozOzeti } from './views.ts';

export function registerTahsilatSozuService(router: Router, { yonetim }: ServiceDeps): void {
  router.handle(tahsilatSozuListe, list);
  router.handle(tahsilatSozuKalemler, offeredItems);
  router.handle(tahsilatSozuEkle, add);
  router.handle(tahsilatSozuDurumIsle, recordOutcome);
  router.handle(tahsilatSozuArsivle, setStatus);
  yonetim.alerts.registerScanner(promiseScanner);
  customerPromises.provide({
    // No promise is passed on, so saveOutcome fetches it through promiseOfLine, the way meant for
    // bank lines. The saved row is dropped, as the caller gets nothing back.
    collect: ({ id, version, collectedDate: tarih, collectedMinor: tutarMinor, reason: not }, ctx) =>
      void saveOutcome({ islem: 'tahsil_edildi', id, version, tarih, tutarMinor, not }, ctx),
  });
}

/**
 * Builds the plan anew for the promise's company, so the answer to a change shows the plan as it
 * stands after the write.
 */
const viewOf = (ctx: HandlerContext, row: CollectionPromiseRow) =>
  sozDto(row, planContext(ctx, row.companyId));

function list(
  { companyId, musteriId, includeArchived }: InputOf<typeof tahsilatSozuListe>,
  ctx: HandlerContext,
) {
  assertCustomerAccess(ctx);
  // All promises of the company are read even for one customer, because the rates below are worked
  // out from the whole set.
  const all = listCollectionPromises(ctx.db, { companyIds: [companyId], includeArchived });
  // Without a customer every row stays.
  const rows = all.filter(({ customerId }) => !musteriId || customerId === musteriId);
  // Built once for the company and shared by the rows.
  const plan = planContext(ctx, companyId);
  const items = rows.map((row) => sozDto(row, plan));
  // Totals come from the plan's own lines, not from the promised amounts, and so in the currency
  // that the plan uses for each line.
  const planToplamlari = promiseTotals(
    rows.flatMap(({ id }) => {
      // A promise without a plan line, or with no amount on it, adds nothing to the totals.
      const line = plan.lines.get(id);
      return line?.amount ? { para: line.currency, tutarMinor: decimalToMinor(line.amount) } : [];
    }),
  );
  // `tutarsizliklar` sets the promises shown as planned against those totals, which checks the two
  // views of the plan against each other.
  return {
    bugun: plan.asOf,
    planSonu: plan.planEnd,
    items,
    ozet: sozOzeti(items),
    planToplamlari,
    // Some of a customer's promises may name him without his file.
    oranlar: cappedFigures(cariOranlari(all).filter((rate) => !musteriId || rate.musteriId === musteriId)),
    tutarsizliklar: tutarlilikKontrolu(
      items.filter(({ planDurumu }) => planDurumu === 'planda'),
      planToplamlari,
    ),
    dusenKalemler: items
      .filter(({ dusenKalem }) => dusenKalem)
      .map(({ id, kalemId, kalemBasligi }) => ({ sozId: id, kalemId, baslik: kalemBasligi })),
  };
}

/** The company's pending collections, each with what its collected promises left and whether an open one holds it. */
function pendingCollections(db: Db, companyId: string) {
  // Payments share the table with collections, so the kind has to be filtered here.
  const items = listCashflowItems(db, { companyIds: [companyId], statuses: OPEN_CASHFLOW_STATUSES }).filter(
    ({ kind }) => kind === 'tahsilat',
  );
  const promises = listCollectionPromises(db, { companyIds: [companyId] });
  const collected = collectedByItem(promises.map(toEnginePromise));
  // Ids of the items that have an open promise; a second promise on one of them is refused later.
  const held = new Set(
    promises.filter(isOpenPromise).map(({ linkedCashflowItemId }) => linkedCashflowItemId),
  );
  return items.map((item) => {
    // Collected sums are added up as big integers and turned back into a minor amount here; an
    // item without any counts as zero.
    const ayrilanTutar = bigIntToMinor(collected.get(item.id) ?? 0n);
    // Of 1.000,00 with 400,00 collected, 600,00 is left. If more was collected than planned, the
    // rest is zero and not negative.
    return { ...item, kalanMinor: Math.max(0, item.amountMinor - ayrilanTutar), held: held.has(item.id) };
  });
}

function offeredItems(
  { companyId }: { companyId: string },
  ctx: HandlerContext,
): ResultOf<typeof tahsilatSozuKalemler> {
  assertCustomerAccess(ctx);
  // Offers just what assertLinkable would accept: no cheques, no item with an open promise, none
  // that is fully collected. The two must change together, or users would be offered items that
  // are then refused.
  return pendingCollections(ctx.db, companyId)
    .filter(({ linkedTable, held, kalanMinor }) => linkedTable !== 'cheques' && !held && kalanMinor > 0)
    .map(({ id, title, counterparty, dueDate, currency, amountMinor, kalanMinor, probability }) => ({
      id,
      baslik: title,
      cari: counterparty,
      tarih: dueDate,
      para: currency,
      tutarMinor: amountMinor,
      kalanMinor,
      kesinlik: probability === 'olasi' ? 'olasi' : 'kesin',
    }));
}

/**
 * Tests the link again when the promise is saved, since the list may have changed after the user
 * opened it and the id comes from the request.
 */
function assertLinkable(
  db: Db,
  { companyId, kalemId, para, tutarMinor }: InputOf<typeof tahsilatSozuEkle>,
): void {
  // Searches only this company's pending collections, so the id of another company's item or of a
  // closed one is not found.
  const item = pendingCollections(db, companyId).find(({ id }) => id === kalemId);
  if (!item)
    throw fieldError(
      'kalemId',
      'Seçilen kalem bu şirketin bekleyen bir tahsilatı değil. Listeden geçerli bir kalem seçin.',
    );
  if (item.linkedTable === 'cheques')
    throw fieldError('kalemId', 'Çekten gelen kaleme söz bağlanmaz; çek planda kendi vadesiyle yer alır.');
  if (item.held)
    throw fieldError('kalemId', 'Bu kalemin açık bir sözü var; önce o sözü sonuçlandırın ya da erteleyin.');
  // Has to come before the amount: the two sums can be compared only in one currency.
  if (para !== item.currency)
    throw fieldError('para', `Sözün para birimi kaleminkiyle (${item.currency}) aynı olmalıdır.`);
  // The full rest may be promised: with 600,00 left, 600,00 passes and 600,01 does not.
  if (tutarMinor > item.kalanMinor)
    throw fieldError(
      'tutarMinor',
      `Söz tutarı kalemin kalanını (${formatMoneyMinor(item.kalanMinor, para)}) aşamaz.`,
    );
}

/** Two people may note down one telephone call: the plan would expect the money twice. */
function refuseTwin(
  { db }: HandlerContext,
  { companyId, kalemId, tarih, para, tutarMinor, alacakNo }: InputOf<typeof tahsilatSozuEkle>,
  counterpartyName: string,
): void {
  // Folds the name and the receivable, so that differences in spelling which folding removes do
  // not hide a twin. A missing receivable equals an empty one.
  const keyOf = (name: string, receivable: string | null | undefined) =>
    identityKey(foldText(name), foldText(receivable ?? ''));
  // Date, currency, amount, name and receivable must all agree. Two promises of 500,00 for one day
  // pass side by side if they name different invoices. The exception needs a link on both sides,
  // so a linked promise can still be the twin of an unlinked one.
  const isTwin = (other: CollectionPromiseRow) =>
    isOpenPromise(other) &&
    // Each item of the plan has a promise of its own.
    !(kalemId && other.linkedCashflowItemId) &&
    other.promisedDate === tarih &&
    other.currency === para &&
    other.amountMinor === tutarMinor &&
    keyOf(other.counterpartyName, other.receivableRef) === keyOf(counterpartyName, alacakNo);
  if (listCollectionPromises(db, { companyIds: [companyId] }).some(isTwin))
    throw fieldError(
      'tutarMinor',
      'Bu söz aynı tarih ve tutarla zaten kayıtlı. Ayrı bir alacak içinse fatura numarasını ya da açıklamasını yazın.',
    );
}

/**
 * Runs every check before the one write: access, company, customer, twin and, if an item was
 * chosen, the link.
 */
function add(input: InputOf<typeof tahsilatSozuEkle>, ctx: HandlerContext) {
  assertCustomerAccess(ctx);
  const { companyId, musteriId, kalemId, tarih } = input;
  requireActiveCompany(ctx, companyId);
  // With a customer file its title is used and a typed name is ignored; the typed name counts only
  // without one.
  const counterpartyName = musteriId
    ? requireCompanyCustomer(ctx, musteriId, companyId, 'musteriId').title
    : (input.unvan ?? '');
  refuseTwin(ctx, input, counterpartyName);
  if (kalemId) assertLinkable(ctx.db, input);
  // Both dates start out equal. Postponing moves only `promisedDate`, so the original day stays on
  // record.
  const promise = saveWithHistory(
    collectionPromises,
    {
      companyId,
      customerId: musteriId,
      counterpartyName,
      receivableKind: input.alacakTuru,
      receivableRef: input.alacakNo,
      linkedCashflowItemId: kalemId,
      currency: input.para,
      promisedDate: tarih,
      originalPromisedDate: tarih,
      amountMinor: input.tutarMinor,
      channel: input.kanal,
      contactName: input.kisi,
      note: input.not,
    },
    ctx.repo,
  );
  auditSaved(ctx, 'collection_promises', promise);
  return viewOf(ctx, promise);
}

/**
 * Fetches a promise for a user's call and makes sure that its company can be written to; the
 * company is taken from the stored row, not from the request.
 */
function requirePromise(ctx: HandlerContext, id: string): CollectionPromiseRow {
  const promise = requireRecord(ctx, collectionPromises, id, 'Tahsilat sözü');
  assertWritableCompany(ctx, promise.companyId);
  return promise;
}

type Outcome = InputOf<typeof tahsilatSozuDurumIsle>;

/**
 * Checks what is special to an outcome and returns the fields to store with the reason for the
 * history. It writes nothing itself, so a refusal here leaves the promise untouched.
 */
function changesOf(
  outcome: Outcome,
  promise: CollectionPromiseRow,
  ctx: HandlerContext,
): [changes: Partial<CollectionPromiseRow>, reason: string] {
  const { companyId, promisedDate } = promise;
  switch (outcome.islem) {
    case 'tahsil_edildi':
      // Today is accepted; only a later day is refused.
      if (outcome.tarih > todayOf(ctx))
        throw fieldError(
          'tarih',
          'Tahsilat tarihi bugünden sonraki bir tarih olamaz. Gerçekleşmiş tarihi girin.',
        );
      // The month that counts is that of the payment, not that of the promised day.
      ctx.assertMonthOpen(companyId, outcome.tarih);
      return [
        {
          collectedDate: outcome.tarih,
          collectedMinor: outcome.tutarMinor,
          closedAt: ctx.now,
          closeReason: outcome.not,
        },
        outcome.tutarMinor < promise.amountMinor ? 'Söz kısmen tahsil edildi' : 'Söz tahsil edildi',
      ];
    case 'ertelendi': {
      // Postponing to the same day is refused too, so each postponement really moves the date
      // forward.
      if (outcome.yeniTarih <= promisedDate)
        throw fieldError(
          'yeniTarih',
          `Yeni tarih mevcut söz tarihinden (${formatDateTR(promisedDate)}) sonra olmalıdır. Daha ileri bir tarih seçin.`,
        );
      ctx.assertMonthOpen(companyId, outcome.yeniTarih);
      // The day given up is added to the earlier ones. A promise moved from 10 to 20 March keeps
      // 10 March here with the reason, while `promisedDate` becomes the 20th.
      const dates = [
        ...readHistory(promise.dateHistoryJson),
        { date: promisedDate, changedAt: ctx.now, reason: outcome.neden },
      ];
      // `closedAt` is not set, unlike in the other two outcomes, because a postponed promise is
      // still awaited.
      return [
        {
          promisedDate: outcome.yeniTarih,
          dateHistoryJson: JSON.stringify(dates),
          closeReason: outcome.neden,
        },
        'Söz ertelendi',
      ];
    }
    // Stores no amount and no day of payment, only when and why the promise was closed.
    case 'tutulmadi':
      return [{ closedAt: ctx.now, closeReason: outcome.neden }, 'Söz tutulmadı'];
  }
}

/**
 * Fetches the promise through requirePromise and passes it on, so the default of saveOutcome,
 * which is meant for bank lines, is not evaluated.
 */
const recordOutcome = (outcome: Outcome, ctx: HandlerContext) =>
  viewOf(ctx, saveOutcome(outcome, ctx, requirePromise(ctx, outcome.id)));

/** For a bank's line, which may be applied without seeing whose promise it is. */
function promiseOfLine(ctx: HandlerContext, id: string): CollectionPromiseRow {
  const promise = findById(ctx, collectionPromises, id);
  // Here a missing promise has to be reported by hand, because findById may return nothing.
  if (!promise) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Tahsilat sözü'));
  assertWritableCompany(ctx, promise.companyId);
  return promise;
}

/**
 * The one way to record an outcome. The general state is checked first, then the outcome itself in
 * changesOf, and only after that is anything written, audited and split.
 */
function saveOutcome(
  outcome: Outcome,
  ctx: HandlerContext,
  before = promiseOfLine(ctx, outcome.id),
): CollectionPromiseRow {
  const { id, version, islem: stage } = outcome;
  // Checked apart from the outcome, so that an archived promise gets the advice to take it out of
  // the archive first.
  if (before.status === 'arsiv')
    throw new ZvError('DOGRULAMA', 'Söz arşivde. Durumunu işlemek için önce arşivden çıkarın.');
  if (!isOpenPromise(before))
    throw new ZvError(
      'DOGRULAMA',
      'Bu sözün sonucu zaten işlenmiş; sonuçlanmış söz yeniden açılmaz. Müşteri yeni bir tarih verdiyse yeni söz ekleyin.',
    );
  // Once the linked collection is booked, the promise counts as collected, and postponing it or
  // marking it as broken would contradict the plan. Recording the collection itself remains
  // possible.
  if (stage !== 'tahsil_edildi' && bookedItems(ctx.db, [before.linkedCashflowItemId]).size)
    throw new ZvError(
      'DOGRULAMA',
      'Sözün bağlı olduğu tahsilat gerçekleşti; söz tahsil edilmiş sayılıyor. Para gelmediyse önce nakit planındaki kalemi yeniden açın.',
    );
  const [changes, reason] = changesOf(outcome, before, ctx);
  // `id`, `version` and `stage` come after the spread, so the changes cannot override them.
  const after = saveWithHistory(collectionPromises, { ...changes, id, version, stage }, ctx.repo, reason);
  const { companyId, promisedDate, collectedDate, collectedMinor } = after;
  auditRecord(ctx, {
    table: 'collection_promises',
    id,
    companyId,
    before: { stage: before.stage, promisedDate: before.promisedDate },
    after: { stage, promisedDate, collectedDate, collectedMinor },
  });
  // Works from the saved row, as the collected amount and day are set only there.
  keepRestPromised(ctx, after);
  return after;
}

/**
 * Who pays a part before the promised day still owes the rest on it, also when the part is noted later. That of a linked
 * item is awaited with the item.
 */
function keepRestPromised(ctx: HandlerContext, paid: CollectionPromiseRow): void {
  const { stage, amountMinor, collectedMinor, promisedDate, linkedCashflowItemId } = paid;
  // An uncollected promise gives its full amount here, but the stage test on the next line stops
  // it.
  const restMinor = amountMinor - (collectedMinor ?? 0);
  if (stage !== 'tahsil_edildi' || restMinor <= 0 || linkedCashflowItemId) return;
  // Compares the day of payment, not today. Of 1.000,00 promised for 20 March, 400,00 paid on the
  // 10th leaves a new promise of 600,00 for the 20th; the same part paid on the 20th or later
  // leaves none.
  if (paid.collectedDate === null || paid.collectedDate >= promisedDate) return;
  const { companyId, customerId, counterpartyName, receivableKind, receivableRef, currency } = paid;
  const { originalPromisedDate, channel, contactName, note } = paid;
  // The rest is a promise of its own, with its own outcome later. It keeps the day first promised,
  // but not the list of postponed dates, and it has no linked item, as linked promises returned
  // above.
  const rest = saveWithHistory(
    collectionPromises,
    {
      companyId,
      customerId,
      counterpartyName,
      receivableKind,
      receivableRef,
      currency,
      promisedDate,
      originalPromisedDate,
      amountMinor: restMinor,
      channel,
      contactName,
      note,
    },
    ctx.repo,
    'Kısmen tahsil edilen sözün kalanı',
  );
  auditSaved(ctx, 'collection_promises', rest);
}

/**
 * Archives a promise or takes it back. Only the way back into the open state needs checks, because
 * the linked item may have been promised or collected in the meantime.
 */
function setStatus(change: ArchiveChange, ctx: HandlerContext) {
  const promise = requirePromise(ctx, change.id);
  const { companyId, linkedCashflowItemId: itemId } = promise;
  // A promise that already has an outcome may leave the archive freely, since it claims nothing
  // from its item any more.
  const reopens = promise.status === 'arsiv' && change.status === 'aktif' && isOpenPromise(promise);
  if (
    reopens &&
    itemId &&
    listCollectionPromises(ctx.db, { companyIds: [companyId] }).some(
      (other) => isOpenPromise(other) && other.linkedCashflowItemId === itemId,
    )
  )
    throw new ZvError(
      'DOGRULAMA',
      'Bağlı olduğu beklenen tahsilat kalemine başka bir açık söz bağlanmış; bu sözü arşivden çıkarmak için önce onu sonuçlandırın ya da arşive alın.',
    );
  // Other promises may have collected the item meanwhile; a closed item keeps its promise out of the plan anyway.
  const item = reopens && pendingCollections(ctx.db, companyId).find(({ id }) => id === itemId);
  // `item` is empty unless an open promise returns and its item is still pending, so the other
  // cases pass. A promise of 600,00 whose item has only 400,00 left must stay in the archive.
  if (item && promise.amountMinor > item.kalanMinor)
    throw new ZvError(
      'DOGRULAMA',
      `Bağlı olduğu kalemden ${formatMoneyMinor(item.kalanMinor, item.currency)} kaldı; daha yüksek tutarlı bu söz arşivden çıkarılamaz. Kalan tutar için yeni söz ekleyin.`,
    );
  // Both directions end here, and the answer carries the plan computed after the change.
  return viewOf(ctx, setArchived(ctx, collectionPromises, promise, change, { companyId }));
}
