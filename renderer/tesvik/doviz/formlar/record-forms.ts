// The forms whose fields are those of their operation.
import { labelOptions } from '#kit/form/label-options.ts';
import type { ContractField, ContractForm } from '#kit/form/use-contract-form.tsx';
import type {
  DdBelge,
  DdDosya,
  DdIslem,
  DdLimitKaydi,
  DdOdeme,
} from '#shared/contracts/tesvik/doviz/file-state.ts';
import {
  dovizBelgeKaydet,
  dovizDosyaKaydet,
  dovizLimitKaydet,
  dovizOdemeKaydet,
  duzeltmeGerekcesi,
} from '#shared/contracts/tesvik/doviz/operations.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { D } from '#shared/money/decimal.ts';
import { toMinor } from '#shared/money/minor.ts';
import { DD_ALAN_KAYNAGI_ADLARI, type DdAlanKaynagi } from '#shared/tesvik/doviz/alan-kaynaklari.ts';
import {
  DD_LIMIT_KAYIT_TURU_ADLARI,
  DD_LIMIT_KAYNAGI_ADLARI,
  DD_LIMIT_TURU_ADLARI,
  type LimitTuru,
} from '#shared/tesvik/doviz/limit.ts';
import { DD_ODEME_TURU_ADLARI, type DdOdemeTuru } from '#shared/tesvik/doviz/odemeler.ts';
import { formatMoney } from '#shared/text/display.ts';
import { minorToMoneyText } from '#shared/text/money-input.ts';
import type { OpenFile } from '../screen.ts';

/**
 * Added to a form only when a record is corrected, together with a contract whose input is
 * extended by the same key, reason.
 */
const REASON: ContractField = {
  key: 'reason',
  label: 'Düzeltme gerekçesi',
  kind: 'textarea',
  required: true,
  wide: true,
};
/**
 * Shared by the file, limit and payment forms; the document form has none.
 */
const NOTE: ContractField = { key: 'note', label: 'Not', kind: 'textarea', wide: true };

/** An amount of the annual return with where it was read. */
const declared = (
  key: string,
  label: string,
  rest: Partial<ContractField> = {},
  source: DdAlanKaynagi = 'belge',
): ContractField[] => [
  { key: `${key}Minor`, label: `${label} (TL)`, kind: 'money', section: label, ...rest },
  {
    key: `${key}Source`,
    label: 'Kaynağı',
    kind: 'select',
    initial: source,
    options: labelOptions(DD_ALAN_KAYNAGI_ADLARI),
  },
  { key: `${key}SourceNote`, label: 'Kaynak açıklaması', kind: 'text', wide: true },
];

/**
 * Undefined when the open file brings no suggestions; the file form then shows the bare hint and
 * an empty amount.
 */
type Suggestions = OpenFile['suggestions'] | undefined;

const ASSETS_LINE = 'Ek-C satırı: C. Aktif (TL/YP tüm varlıklar) toplamı';

/**
 * Returns only the parts of the field that depend on the suggestion; declared spreads them over
 * the amount field. Without a value there is just the hint naming the Ek-C line. With one, the
 * amount is filled in and the hint also names its source and asks for a comparison with the
 * return, since the figure is a proposal and not a declared amount.
 */
function suggestedAssets(suggestions: Suggestions): Partial<ContractField> {
  const value = suggestions?.totalAssets?.value;
  if (!value) return { hint: ASSETS_LINE };
  // The suggestion is a decimal in lira, while the form's money fields hold text made from minor
  // units, hence the way through D and toMinor.
  return {
    initial: minorToMoneyText(toMinor(D(value))),
    hint: `${ASSETS_LINE}. ${suggestions.sourceLabel}: ${formatMoney(value)}; beyannamedeki tutarla karşılaştırın.`,
  };
}

/**
 * Builds the form for opening a file or, when file is given, for correcting it. Each declared call
 * yields three fields whose keys come from its first argument: "netSales" gives netSalesMinor,
 * netSalesSource and netSalesSourceNote, and these must be keys of the operation's input. The
 * source of the total assets starts at "mizan" when there is a suggestion for them, and at "belge"
 * otherwise.
 */
export function fileForm(companyId: string, suggestions: Suggestions, file?: DdDosya): ContractForm {
  // A correction takes a copy of the contract with the reason added to its input; the shared
  // contract stays as it is. The reason must appear both here and in the fields, or the user would
  // be asked for a value that the input doesn't know, or refused for one that was never asked.
  return {
    contract: file
      ? {
          ...dovizDosyaKaydet,
          input: dovizDosyaKaydet.input.extend({ reason: duzeltmeGerekcesi }),
        }
      : dovizDosyaKaydet,
    row: file,
    width: 640,
    title: file ? 'Dosya bilgilerini düzelt' : 'Yeni hazırlık dosyası',
    description: 'Tutarları Gelir İdaresi’ne verilen en güncel yıllık beyannameden girin.',
    saved: file ? 'Dosya düzeltildi; önceki değerler sürüm geçmişinde saklandı.' : 'Hazırlık dosyası açıldı.',
    fields: [
      { key: 'label', label: 'Dosya adı', kind: 'text', required: true },
      {
        key: 'formDate',
        label: 'Ek-C düzenleme tarihi',
        kind: 'date',
        required: true,
        hint: 'Form bu günden başlayarak üç ay geçerlidir.',
      },
      ...declared('netSales', 'Net satış hasılatı', { hint: 'Ek-C satırı: B. Net satış hasılatı' }),
      ...declared(
        'denominator',
        'Aktif toplamı',
        suggestedAssets(suggestions),
        suggestions?.totalAssets ? 'mizan' : 'belge',
      ),
      ...declared('operatingProfit', 'Faaliyet kârı', {
        signed: true,
        hint: 'Formda bildirilir; Ek-C oranını değiştirmez.',
      }),
      ...declared('laborCost', 'SGK işgücü maliyeti', {
        hint: 'Formda bildirilir; Ek-C oranını değiştirmez.',
      }),
      {
        key: 'noItemsConfirmed',
        label: 'Ek-C formunda döviz kalemi yok',
        kind: 'check',
        wide: true,
        section: 'Diğer',
        hint: 'Kalem girilmeyen dosyada pozisyon ancak bu onayla hesaplanır.',
      },
      NOTE,
      ...(file ? [REASON] : []),
    ],
    // Values that are sent without a field of their own. The denominator's label is the same text
    // as the heading of its fields above, so change both together.
    fixed: () => ({ companyId, denominatorLabel: 'Aktif toplamı' }),
  };
}

/**
 * Builds the form for a limit record of the open file. With an entry it corrects that record;
 * otherwise limitType, "satis" unless the caller says so, decides which limit is preselected. One
 * amount field serves both meanings named in the description: for a "teyit" it is the whole limit
 * of the period, not what remains of it, and otherwise it is what sales not entered here have
 * used.
 */
export function limitForm(
  { screen: { companyId }, selected: { file } }: OpenFile,
  banks: readonly { id: string; name: string }[],
  { entry, limitType = 'satis' }: { entry?: DdLimitKaydi; limitType?: LimitTuru } = {},
): ContractForm {
  return {
    contract: entry
      ? { ...dovizLimitKaydet, input: dovizLimitKaydet.input.extend({ reason: duzeltmeGerekcesi }) }
      : dovizLimitKaydet,
    row: entry,
    title: entry ? 'Limit kaydını düzelt' : 'Limit kaydı ekle',
    description:
      'Bankanın teyit ettiği, dönemin toplam limitini ya da bu programa girilmeyen satışların kullandığı tutarı kaydedin.',
    saved: 'Limit kaydedildi.',
    fields: [
      {
        key: 'limitType',
        label: 'Limit',
        kind: 'select',
        required: true,
        initial: limitType,
        options: labelOptions(DD_LIMIT_TURU_ADLARI),
      },
      {
        key: 'entryKind',
        label: 'Kayıt türü',
        kind: 'select',
        required: true,
        initial: 'teyit',
        options: labelOptions(DD_LIMIT_KAYIT_TURU_ADLARI),
      },
      {
        key: 'amountMinor',
        label: 'Tutar (TL)',
        kind: 'money',
        required: true,
        hint: 'Teyitte dönemin toplam limitini yazın, bankanın bildirdiği kalan limiti değil.',
      },
      {
        key: 'entryDate',
        label: 'Tarih',
        kind: 'date',
        required: true,
        initial: localDateIso(new Date()),
      },
      {
        key: 'source',
        label: 'Kaynak',
        kind: 'select',
        initial: 'banka',
        options: labelOptions(DD_LIMIT_KAYNAGI_ADLARI),
      },
      {
        key: 'bankId',
        label: 'Banka',
        kind: 'select',
        emptyLabel: 'Seçilmedi',
        options: banks.map(({ id, name }) => ({ value: id, label: name })),
      },
      { key: 'reference', label: 'Yazı / referans no', kind: 'text', wide: true },
      NOTE,
      ...(entry ? [REASON] : []),
    ],
    // The record is tied to the file that is open when the form is built; neither id can be
    // changed by the user.
    fixed: () => ({ companyId, fileId: file.id }),
  };
}

/** What the bank still has to pay; of a refunded sale, what the company still has to give back. */
export function awaitedPayment({
  state,
  expectedSupportMinor: expected,
  paidSupportMinor: paid,
  refundedSupportMinor: refunded,
}: Pick<DdIslem, 'state' | `${'expected' | 'paid' | 'refunded'}SupportMinor`>): {
  /**
   * "iade" when money goes back to the bank, "odendi" when it comes from it.
   */
  kind: DdOdemeTuru;
  /**
   * In minor units and never below zero, so an overpayment leaves nothing to wait for.
   */
  minor: number;
} {
  // With 5000 expected and 3000 paid, 2000 is awaited; with 6000 paid, the difference of -1000
  // becomes 0. An expected amount that isn't known counts as 0 and also gives 0. For a refunded
  // sale the expected amount no longer matters: 3000 paid and 1000 refunded leave 2000 to give
  // back.
  return state === 'iade'
    ? { kind: 'iade', minor: Math.max(0, paid - refunded) }
    : { kind: 'odendi', minor: Math.max(0, (expected ?? 0) - paid) };
}

/**
 * Builds the form for a support payment of one sale, or for correcting one. The proposed kind and
 * amount come from awaitedPayment, so a refunded sale opens on "iade" with what is still to be
 * given back. When nothing is awaited the amount starts empty instead of at zero, and the user has
 * to type it.
 */
export function paymentForm(companyId: string, sale: DdIslem, payment?: DdOdeme): ContractForm {
  const awaited = awaitedPayment(sale);
  return {
    contract: payment
      ? { ...dovizOdemeKaydet, input: dovizOdemeKaydet.input.extend({ reason: duzeltmeGerekcesi }) }
      : dovizOdemeKaydet,
    row: payment,
    title: payment ? 'Destek ödemesini düzelt' : 'Destek ödemesi kaydet',
    description: 'Program ödeme yapmaz; bankanın ödediği ya da ödeyeceği desteği kaydedin.',
    saved: 'Destek ödemesi kaydedildi.',
    fields: [
      {
        key: 'kind',
        label: 'Kayıt türü',
        kind: 'select',
        required: true,
        initial: awaited.kind,
        options: labelOptions(DD_ODEME_TURU_ADLARI),
      },
      {
        key: 'paymentDate',
        label: 'Tarih',
        kind: 'date',
        required: true,
        initial: localDateIso(new Date()),
      },
      {
        key: 'amountMinor',
        label: 'Tutar (TL)',
        kind: 'money',
        required: true,
        initial: awaited.minor ? minorToMoneyText(awaited.minor) : undefined,
      },
      { key: 'beneficiary', label: 'Lehtar', kind: 'text', initial: sale.supportBeneficiary ?? undefined },
      { key: 'reference', label: 'Dekont no', kind: 'text', wide: true },
      NOTE,
      ...(payment ? [REASON] : []),
    ],
    // The payment belongs to the sale by this id, which no field shows.
    fixed: () => ({ companyId, transactionId: sale.id }),
  };
}

/** Records the signed document by its number; its row may already hold a draft. */
export function documentForm(companyId: string, sale: DdIslem, document: DdBelge): ContractForm {
  // A null version means that no row has been stored for this document. Compared with null and not
  // by truthiness, so a version of 0 would still count as a row.
  const known = document.recordVersion !== null;
  // Where a row exists, saving is a correction: the contract then takes a reason, and its field
  // comes filled with a usual one that the user may change. Unlike the other forms here this one
  // passes no row, so the version has to travel in fixed.
  return {
    contract: known
      ? { ...dovizBelgeKaydet, input: dovizBelgeKaydet.input.extend({ reason: duzeltmeGerekcesi }) }
      : dovizBelgeKaydet,
    title: 'İmzalı belgeyi kaydet',
    context: document.name,
    description: document.description,
    saved: 'Belge kaydedildi.',
    fields: [
      { key: 'reference', label: 'Belge numarası veya açıklaması', kind: 'text', required: true, wide: true },
      ...(known ? [{ ...REASON, initial: 'İmzalı belge alındı' }] : []),
    ],
    // Saving puts the document in the state "kayitli", whether or not there was a draft. The
    // version is added only for an existing row; for a new one the spread of false adds no key.
    fixed: () => ({
      companyId,
      transactionId: sale.id,
      belge: document.code,
      state: 'kayitli',
      ...(known && { version: document.recordVersion }),
    }),
  };
}
