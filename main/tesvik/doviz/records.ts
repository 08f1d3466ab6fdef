/*
 * Saves the records of a support file: the file itself, its position items, sales, limit entries
 * and support payments. The save functions share one path: split id, version and reason from the
 * fields, require that the file or sale they hang on is open, check the input, find the earlier
 * row when an id came, and hand both to saveDdRecord. With an id the save corrects that row,
 * without one it adds a new row. The answer is built from the saved row after the write, and for
 * items and sales it is worked out again from the current parameters.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  dovizDosyaKaydet,
  dovizIslemKaydet,
  dovizKalemKaydet,
  dovizLimitKaydet,
  dovizOdemeKaydet,
} from '#shared/contracts/tesvik/doviz/operations.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import {
  DD_DAYANAK_TARIHLERI,
  isDuzeltilebilir,
  isOdenebilir,
} from '#shared/parametre/doviz/islem-turleri.ts';
import { DD_KALEM_TURU_KODLARI } from '#shared/tesvik/doviz/kalemler.ts';
import { readDecimal } from '#shared/text/display.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { findById } from '../../db/history/save.ts';
import {
  ddFiles,
  ddLimitEntries,
  ddPayments,
  ddPositionItems,
  ddTransactions,
} from '../../db/schema/index.ts';
import type { DdTransactionRow } from '../../db/stores/tesvik/doviz/transactions.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { requireActiveBank, requireActiveCompany } from '../../router/guards.ts';
import { ownedBy, requireOpenFile, requireOpenTransaction } from './access.ts';
import { toDosyaDto, toLimitKaydiDto, toOdemeDto } from './dto.ts';
import { bankNames, buildPosition } from './file-state.ts';
import { ddParametreleri, limitOkuyucu } from './inputs.ts';
import { saveDdRecord } from './save.ts';
import { dosyaFormTarihi, hasRealized, toIslemDto } from './transaction-view.ts';

export function saveFile(
  { id, version, reason, ...fields }: InputOf<typeof dovizDosyaKaydet>,
  ctx: HandlerContext,
) {
  requireActiveCompany(ctx, fields.companyId);
  // With an id, the stored file must belong to the company and still be open. Without one, before
  // stays undefined and the save opens a new file.
  const before = id ? requireOpenFile(ctx, fields.companyId, id) : undefined;
  const saved = saveDdRecord(
    ctx,
    { table: ddFiles, before, correction: { version, reason }, added: 'Hazırlık dosyası açıldı' },
    fields,
  );
  return toDosyaDto(saved);
}

/**
 * Zero and negative rates are refused. A rate that readDecimal gives nothing for passes, because
 * the optional chain then yields undefined, so a record can be kept before its rate is known.
 */
function refuseRate(rate: string | null, message: string): void {
  if (readDecimal(rate)?.lessThanOrEqualTo(0)) throw fieldError('rate', message);
}

export function saveItem(
  { id, version, reason, ...fields }: InputOf<typeof dovizKalemKaydet>,
  ctx: HandlerContext,
) {
  const { companyId, fileId } = fields;
  const file = requireOpenFile(ctx, companyId, fileId);
  if (!DD_KALEM_TURU_KODLARI.includes(fields.kind))
    throw fieldError('kind', 'Kalem türü tanınmıyor. Listeden bir tür seçin.');
  refuseRate(fields.rate, 'Kur sıfırdan büyük olmalıdır.');
  // A correction must stay within its own file: an item id from another file of the same company
  // is turned away before the save.
  const before = id ? ofFile(findById(ctx, ddPositionItems, id), fields, 'Pozisyon kalemi') : undefined;
  const saved = saveDdRecord(
    ctx,
    { table: ddPositionItems, before, correction: { version, reason }, added: 'Ek-C kalemi eklendi' },
    fields,
  );
  // The TL equivalent and the labels come from the whole position, so it is built after the save.
  // The search uses saved.id because a new item has no id in the request.
  const item = buildPosition(ctx.db, file, ddParametreleri(ctx.db)).items.find(({ id }) => id === saved.id);
  if (!item) throw new ZvError('IC_HATA');
  return item;
}

/**
 * A row of another file is replaced by undefined before ownedBy sees it, so a wrong file and a
 * missing row end in the same answer.
 */
const ofFile = <Row extends { companyId: string; fileId: string }>(
  row: Row | undefined,
  { companyId, fileId }: { companyId: string; fileId: string },
  subject: string,
): Row => ownedBy(row?.fileId === fileId ? row : undefined, companyId, subject);

/** A sale with the company's limits of its day. */
export const saleView = (ctx: HandlerContext, sale: DdTransactionRow) => {
  // The parameters are read once and shared with the limit reader, so the sale and its limits rest
  // on the same values.
  const parameters = ddParametreleri(ctx.db);
  const today = todayOf(ctx);
  return toIslemDto(ctx.db, sale, {
    today,
    parameters,
    limitsOn: limitOkuyucu(ctx.db, sale.companyId, today, parameters),
    bankNames: bankNames(ctx.db),
    formDate: dosyaFormTarihi(ctx.db, sale.fileId),
  });
};

/** A bank that closed since stays with the records that name it. */
function checkBank(ctx: HandlerContext, bankId: string | null, before?: { bankId: string | null }): void {
  // No bank needs no check, and neither does the bank the record already names. A new record or a
  // changed bank goes through the active check.
  if (bankId && bankId !== before?.bankId) requireActiveBank(ctx, bankId);
}

export function saveSale(
  { id, version, reason, deductions, ...input }: InputOf<typeof dovizIslemKaydet>,
  ctx: HandlerContext,
) {
  const { companyId, kind } = input;
  requireOpenFile(ctx, companyId, input.fileId);
  refuseRate(input.rate, 'İşlem kuru sıfırdan büyük olmalıdır.');
  // Kinds with an entry here need a basis date, and the entry supplies the message that asks for
  // it.
  const basis = DD_DAYANAK_TARIHLERI[kind];
  if (basis && !input.basisDate) throw fieldError('basisDate', basis.istek);
  const before = id ? ofFile(requireOpenTransaction(ctx, companyId, id), input, 'İşlem kaydı') : undefined;
  // This has to come before the save, which would otherwise reset the state of the sale.
  if (before) assertCorrectable(before);
  checkBank(ctx, input.bankId, before);
  // The later keys win over the spread input: a basis date sent for a kind that has none is stored
  // as null, and the deductions are stored as canonical JSON text.
  const saved = saveDdRecord(
    ctx,
    {
      table: ddTransactions,
      before,
      correction: { version, reason },
      added:
        input.state === 'simulasyon' ? 'Simülasyon işlemi kaydedildi' : 'Başvuru hazırlığı işlemi kaydedildi',
    },
    { ...input, basisDate: basis ? input.basisDate : null, deductionsJson: canonicalJson(deductions) },
  );
  return saleView(ctx, saved);
}

/**
 * The realised case is tested first because its way out differs: cancel or return the sale, rather
 * than take it back to preparation.
 */
function assertCorrectable(sale: DdTransactionRow): void {
  if (hasRealized(sale))
    throw new ZvError(
      'DOGRULAMA',
      'Gerçekleşmiş işlem düzeltilemez; hesabı dondurulmuştur. Durum değişikliği için iptal veya iade işlemini kullanın.',
    );
  // The save would otherwise bring the sale back to preparation on its way.
  if (!isDuzeltilebilir(sale.state))
    throw new ZvError(
      'DOGRULAMA',
      'İptal edilmiş veya reddedilmiş işlem düzeltilemez. Önce hazırlığa döndürün.',
    );
}

export function saveLimitEntry(
  { id, version, reason, ...fields }: InputOf<typeof dovizLimitKaydet>,
  ctx: HandlerContext,
) {
  requireOpenFile(ctx, fields.companyId, fields.fileId);
  const before = id ? ofFile(findById(ctx, ddLimitEntries, id), fields, 'Limit kaydı') : undefined;
  // The bank of the earlier entry is passed along, so correcting an old entry does not fail when
  // its bank has closed.
  checkBank(ctx, fields.bankId, before);
  const added = fields.entryKind === 'teyit' ? 'Limit teyidi girildi' : 'Harici kullanım girildi';
  const saved = saveDdRecord(
    ctx,
    { table: ddLimitEntries, before, correction: { version, reason }, added },
    fields,
  );
  return toLimitKaydiDto(saved, bankNames(ctx.db));
}

/**
 * Needs just the state, so a caller can ask without loading a whole sale.
 */
export function assertPayable({ state }: Pick<DdTransactionRow, 'state'>): void {
  if (!isOdenebilir(state))
    throw new ZvError('DOGRULAMA', 'Destek ödemesi yalnız gerçekleşmiş işleme kaydedilir.');
}

export function savePayment(
  { id, version, reason, ...fields }: InputOf<typeof dovizOdemeKaydet>,
  ctx: HandlerContext,
) {
  const { companyId, transactionId } = fields;
  // Checked for corrections as well as for new payments: once the sale leaves a payable state, its
  // payments can no longer be edited here.
  assertPayable(requireOpenTransaction(ctx, companyId, transactionId));
  const stored = id ? findById(ctx, ddPayments, id) : undefined;
  // Payments hang on a sale, not directly on a file, so the match is on transactionId. A payment
  // of another sale counts as not found.
  const before = id
    ? ownedBy(stored?.transactionId === transactionId ? stored : undefined, companyId, 'Ödeme kaydı')
    : undefined;
  const saved = saveDdRecord(
    ctx,
    { table: ddPayments, before, correction: { version, reason }, added: 'Destek ödeme kaydı eklendi' },
    fields,
  );
  return toOdemeDto(saved);
}
