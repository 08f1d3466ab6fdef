/*
 * Defines, for each kind of audit form, its fields, its list of rows and how stored data becomes
 * form texts and back. `start` builds the rows from the stored payload and the inputs, and
 * `finish` turns the edited rows into the part of the payload that plain fields don't cover. Rows
 * are flat text records, so besides their columns they carry keys and flags such as `ledgerKey`,
 * `locked` or `saved`. `finish` relies on the ones that `start` put there, so the two must be
 * changed together.
 */
import type { AuditInputs } from '#shared/contracts/denetim/audit-risk.ts';
import {
  CORRECTION_DIRECTION_TEXT,
  CORRECTION_TYPE_TEXT,
  PRESENCE_TEXT,
  RELATED_DIRECTION_TEXT,
  readPayload,
  YES_NO_TEXT,
} from '#shared/denetim/audit/answers.ts';
import { type Counterparty, pairCounterparties } from '#shared/denetim/audit/counterparties.ts';
import { KURGAN_ANSWER_LABELS, KURGAN_QUESTIONS } from '#shared/denetim/audit/kurgan-questions.ts';
import { formatMonth } from '#shared/text/dates.ts';
import type { FormKind } from '../frame/scope.ts';
import { type Field, readTexts, type Texts, textsOf } from './texts.ts';

/** Beside its columns a row may hold a `caption`, and be `locked` (the ledger's) or `hidden`. */
export interface ListDefinition {
  /** The heading above the captions. */
  head?: string;
  /**
   * The keys name both the cells on screen and the texts that are read back on saving. Whatever
   * else a row carries must be copied by `finish` itself, as `month` and `ledgerKey` are.
   */
  columns: readonly Field[];
  /** The button that adds a row. */
  add?: string;
  /** What the ledger says of its own rows. */
  fromLedger?: readonly string[];
}

export interface FormDefinition {
  /**
   * With neither `start` nor `finish`, a form consists of its `fields` alone. A form with a `list`
   * needs both, or its rows would begin empty and be left out of the payload.
   */
  help: string;
  fields?: readonly Field[];
  list?: ListDefinition;
  /** What the form begins with beside the stored fields. */
  start?(stored: unknown, inputs: AuditInputs): { rows: Texts[]; values?: Texts };
  /** What is saved beside the fields. */
  finish?(rows: readonly Texts[], values: Texts): object;
}

/**
 * Adds the ending to the key, so `matrah` is stored as `matrahMinor`, and leaves `kind` unset
 * unless `rest` gives one. The missing kind is what marks an amount: the table aligns such cells
 * to the right when locked.
 */
const money = (name: string, label: string, rest: Partial<Field> = {}): Field => ({
  key: `${name}Minor`,
  label,
  ...rest,
});
const yesNo = (key: string, label: string): Field => ({ key, label, kind: YES_NO_TEXT });

/**
 * Filling any one of these, the tick included, is enough for a month to be saved.
 */
const VAT: readonly Field[] = [
  money('matrah', 'Matrah'),
  money('hesaplanan', 'Hesaplanan'),
  money('indirilecek', 'İndirilecek'),
  money('devreden', 'Devreden'),
  money('odenecek', 'Ödenecek'),
  money('iade', 'İade'),
  money('tevkifatliAlim', 'Tevkifatlı alım'),
  { key: 'kdv2', label: 'KDV-2', kind: 'check' },
];
const CORRECTION: readonly Field[] = [
  { key: 'tur', label: 'Düzeltme türü', kind: CORRECTION_TYPE_TEXT },
  { key: 'yon', label: 'Yönü', kind: CORRECTION_DIRECTION_TEXT },
  { key: 'donem', label: 'Düzeltilen dönem', kind: 'text' },
  money('tutar', 'Düzeltme tutarı'),
];
/**
 * The four yes/no columns are the user's marks. The name and purchase of a ledger row come from
 * the ledger and can't be edited there.
 */
const SUPPLIER: readonly Field[] = [
  { key: 'name', label: 'Tedarikçi', kind: 'text' },
  money('purchase', 'Yıllık alış'),
  yesNo('negativeFinding', 'Olumsuz tespit'),
  yesNo('newCompany', 'Yeni kuruluş'),
  yesNo('paidByBank', 'Bankadan ödendi'),
  yesNo('deliveryDocs', 'Teslim belgesi'),
];
/**
 * Unlike the name, direction and amount, `relation` stays editable on a ledger row. That is why a
 * changed relation has to be noticed on its own when rows are saved.
 */
const PARTY: readonly Field[] = [
  { key: 'name', label: 'Karşı taraf', kind: 'text' },
  { key: 'relation', label: 'İlişki', kind: 'text' },
  { key: 'direction', label: 'İşlem', kind: RELATED_DIRECTION_TEXT },
  money('amount', 'Tutar'),
  { key: 'abroad', label: 'Yurt dışı', kind: 'check' },
  yesNo('documented', 'Emsal belgesi'),
  yesNo('interestCharged', 'Faiz işletildi'),
  { key: 'priceDeviation', label: 'Emsal sapması (%)', kind: 'percent' },
];

/**
 * Has no `add`, so rows can be neither added nor deleted and the list stays as long as the
 * questions. The '' choice is shown as the label of an empty selection, not as an option of its
 * own.
 */
export const QUESTION_LIST: ListDefinition = {
  head: 'Soru',
  columns: [
    { key: 'answer', label: 'Yanıt', kind: { '': 'Yanıtlanmadı', ...KURGAN_ANSWER_LABELS } },
    { key: 'note', label: 'Kanıt ve not', kind: 'text' },
  ],
};

/**
 * Goes through the questions and not through the stored entries, so an unanswered question gets a
 * row too. `code` is what ties the row to its answer on saving; `caption` and `name` are for
 * display.
 */
export const questionRows = (entryOf: (code: string) => object | undefined): Texts[] =>
  KURGAN_QUESTIONS.map(({ code, number, text }) => ({
    ...textsOf(QUESTION_LIST.columns, entryOf(code)),
    code,
    caption: `${number}. ${text}`,
    name: `Soru ${number}`,
  }));

/**
 * Suppliers have no relation. Both it and `relationBefore` are then '', so the check for a changed
 * relation never selects a supplier row.
 */
type PartyRow = Counterparty & { relation?: string };

/** The typed rows, then the ledger's. Saved marks of counterparties that it no longer has are kept out of sight. */
function counterpartyRows(
  columns: readonly Field[],
  ledger: readonly PartyRow[],
  saved: readonly PartyRow[] = [],
): Texts[] {
  // `state` is spread last, so its flags win over anything of the same name.
  const rowOf = (row: PartyRow, state: Texts) => ({
    ...textsOf(columns, row),
    ledgerKey: row.ledgerKey ?? '',
    ...state,
  });
  // A saved row with a `ledgerKey` that finds no partner is hidden only if the ledger has rows at
  // all. With an empty ledger it stays visible, as it is then all there is to show. Hidden rows
  // aren't `locked`, so saving keeps them and their marks survive until the counterparty returns.
  return [
    ...pairCounterparties(ledger, saved).left.map((row) =>
      rowOf(row, row.ledgerKey && ledger.length ? { hidden: 'evet' } : {}),
    ),
    ...ledger.map((row) =>
      rowOf(row, {
        locked: 'evet',
        relationBefore: row.relation ?? '',
        saved: saved.some(({ ledgerKey }) => ledgerKey && ledgerKey === row.ledgerKey) ? 'evet' : '',
      }),
    ),
  ];
}

/** Of the ledger's rows only those are saved of which the user has said something. */
const savedRows = (columns: readonly Field[], rows: readonly Texts[], marks: readonly string[]) =>
  rows
    .filter(
      (row) =>
        !row.locked ||
        row.saved ||
        (row.relation ?? '') !== (row.relationBefore ?? '') ||
        marks.some((mark) => row[mark] && row[mark] !== 'bilinmiyor'),
    )
    .map((row) => ({ ...readTexts(columns, row, row.name), ledgerKey: row.ledgerKey }));

/**
 * Makes an object from question code to text and leaves out blank cells. An answered question
 * without a note thus appears among the answers but not among the notes.
 */
const filled = (rows: readonly Texts[], key: string) =>
  Object.fromEntries(rows.filter((row) => row[key]?.trim()).map((row) => [row.code, row[key]]));

/**
 * Typed over `FormKind`, so a kind added to `VIEW_KINDS` without a form here doesn't compile.
 */
export const FORMS: Readonly<Record<FormKind, FormDefinition>> = {
  profil: {
    help: 'Şirketin yaşı ve geçmişi iade ve davranış senaryolarında kullanılır.',
    fields: [
      { key: 'foundedOn', label: 'Kuruluş (işe başlama) tarihi', kind: 'date' },
      { key: 'sameOwnerCompanyCount', label: 'Aynı ortağa ait diğer şirket sayısı', kind: 'count' },
      yesNo('previousIzahRejected', 'Önceki izaha davette izah kabul edilmedi mi?'),
    ],
  },
  banka_pos: {
    help: 'Dönemin toplamlarını yazın; tahsilatlar ve çekler KDV dahildir.',
    fields: [
      money('ticariTahsilat', 'Bankaya giren ticari tahsilat', {
        hint: 'Kredi, ortak ve virman girişleri hariç.',
      }),
      money('posTahsilat', 'POS tahsilatı'),
      money('nakitSatis', 'Nakit satışlar (KDV hariç)', { hint: 'Net satışlara oranlanır.' }),
      money('alinanCekToplam', 'Alınan çekler', { hint: 'Mizanda hareket toplamı yoksa kullanılır.' }),
    ],
  },
  sgk: {
    help: 'Dönemin toplamlarını SGK tahakkuk fişlerinden alın.',
    fields: [
      { key: 'averageEmployees', label: 'Ortalama çalışan sayısı', kind: 'count' },
      money('premiumPaid', 'Ödenen SGK primi'),
      money('premiumBase', 'Prime esas kazanç'),
      money('serviceInvoices', 'Hizmet faturaları'),
    ],
  },
  uyum_sartlari: {
    help: 'Vergiye uyumlu mükellef indiriminin şartları. Borç yoksa 0 yazın. VUK md. 359 tespitinde beyannamenin ait olduğu yıl ile önceki dört takvim yılı sayılır.',
    fields: [
      yesNo('onTimeFilings', 'Son üç yılın beyannameleri süresinde verildi mi?'),
      { key: 'finalizedAssessment', label: 'Kesinleşmiş tarhiyat', kind: PRESENCE_TEXT },
      { key: 'art359', label: 'Son dört yılda VUK md. 359 tespiti', kind: PRESENCE_TEXT },
      money('assessmentAmount', 'Kesinleşmiş tarhiyat tutarı'),
      money('overdueDebt', 'Vadesi geçmiş vergi borcu'),
    ],
  },
  beyan_uyum: {
    help: 'Ba-Bs ve defter toplamları yalnız Eylül 2024 öncesi dönemler için gerekir.',
    fields: [
      money('geciciMatrah', 'Son geçici vergi matrahı', { signed: true }),
      money('yillikMatrah', 'Yıllık matrah', { signed: true, hint: 'Boşsa beyannameden alınır.' }),
      money('eBelgeSatisToplam', 'e-Belge satış toplamı (KDV hariç)', {
        hint: 'KDV matrahıyla karşılaştırılır; yazar kasa satışlarını ekleyin, ihracat ve istisnalı satışları katmayın.',
      }),
      money('baToplam', 'Form Ba toplamı'),
      money('defterAlisToplam', 'Defterdeki alış toplamı'),
      money('bsToplam', 'Form Bs toplamı'),
      money('defterSatisToplam', 'Defterdeki satış toplamı'),
      yesNo('edefterBeratZamaninda', 'e-Defter beratları süresinde yüklendi mi?'),
      { key: 'noCorrections', label: 'Düzeltme beyannamesi verilmedi', kind: 'check' },
    ],
    list: { columns: CORRECTION, add: 'Düzeltme ekle' },
    // Reads three states from one list: null or absent means nothing was said, an empty list means
    // that no corrections were filed, and a list with rows holds them. Only the empty list sets
    // the tick.
    start(stored) {
      const corrections = readPayload('beyan_uyum', stored)?.duzeltmeler;
      return {
        rows: corrections?.map((row) => textsOf(CORRECTION, row)) ?? [],
        values: { noCorrections: corrections?.length === 0 ? 'evet' : '' },
      };
    },
    // The reverse of `start`. Rows are saved whether or not the box is ticked; no rows with the
    // tick give [], and no rows without it give null. Saving [] in the last case would turn
    // silence into a statement.
    finish: (rows, { noCorrections }) => ({
      duzeltmeler: rows.length || noCorrections ? rows.map((row) => readTexts(CORRECTION, row)) : null,
    }),
  },
  kdv_beyan: {
    help: 'Beyannamesi kayıtlı aylarda beyannamenin tutarları kullanılır; o satırlara yalnız beyannamede olmayan tutarları yazın. İndirilecek KDV, önceki aydan devredeni de içerir (beyannamedeki “İndirimler toplamı”).',
    list: { head: 'Ay', columns: VAT },
    // Takes the months of the period together with those stored, each once. A stored month that
    // the inputs don't list still gets a row; without it, the next save would drop its amounts.
    start(stored, { months, filedMonths }) {
      const saved = new Map(readPayload('kdv_beyan', stored)?.months.map((row) => [row.month, row]));
      const caption = (month: string) =>
        formatMonth(month) + (filedMonths.includes(month) ? ' (beyannameden)' : '');
      return {
        rows: [...new Set([...months, ...saved.keys()])].sort().map((month) => ({
          ...textsOf(VAT, saved.get(month)),
          month,
          name: formatMonth(month),
          caption: caption(month),
        })),
      };
    },
    // Months with no filled cell are left out. `month` is no column, so it is copied from the row,
    // and the row's name goes to `readTexts` along with the texts.
    finish: (rows) => ({
      months: rows
        .filter((row) => VAT.some(({ key }) => row[key]?.trim()))
        .map((row) => ({ ...readTexts(VAT, row, row.name), month: row.month })),
    }),
  },
  tedarikci: {
    help: 'Muavin varsa tedarikçiler 320 hesabının alacak toplamlarından gelir; işaretleriniz yeni aktarımdan sonra da kalır.',
    list: { columns: SUPPLIER, add: 'Tedarikçi ekle', fromLedger: ['name', 'purchaseMinor'] },
    // With nothing stored the saved rows are undefined and default to an empty list, so the form
    // then shows the ledger's suppliers alone.
    start: (stored, { suppliers }) => ({
      rows: counterpartyRows(SUPPLIER, suppliers.rows, readPayload('tedarikci', stored)?.rows),
    }),
    // A typed supplier is saved as it stands. A ledger supplier is saved if it was stored before
    // or if one of these marks is neither empty nor 'bilinmiyor'. Being stored before has to
    // count, or setting the last mark back to 'bilinmiyor' would drop the row instead of saving
    // the change.
    finish: (rows) => ({
      rows: savedRows(SUPPLIER, rows, ['negativeFinding', 'newCompany', 'paidByBank', 'deliveryDocs']),
    }),
  },
  iliskili: {
    help: 'Muavin varsa ortak, iştirak ve bağlı ortaklık bakiyeleri oradan gelir. 331 ve 431 zaten sayılır; bu borçları elle yeniden yazmayın. Alış ve satışları yılın tamamı için yazın.',
    list: { columns: PARTY, add: 'İşlem ekle', fromLedger: ['name', 'direction', 'amountMinor'] },
    start: (stored, { relatedParties }) => ({
      rows: counterpartyRows(PARTY, relatedParties.rows, readPayload('iliskili', stored)?.rows),
    }),
    // A blank amount is made '0' on a copy before the rows are read, so the form's own texts stay
    // untouched. The marks differ from the suppliers' in kind: a tick or any filled deviation
    // counts as well.
    finish: (rows) => ({
      rows: savedRows(
        PARTY,
        rows.map((row) => ({ ...row, amountMinor: row.amountMinor?.trim() || '0' })),
        ['abroad', 'documented', 'interestCharged', 'priceDeviation'],
      ),
    }),
  },
  kurgan_anket: {
    help: 'Soruları şüpheli görülebilecek alışlarınız için yanıtlayın; böyle bir alış yoksa “Uygulanmaz” seçin.',
    list: QUESTION_LIST,
    start(stored) {
      const saved = readPayload('kurgan_anket', stored);
      // Answers and notes are stored as two objects by question code and meet here in one row.
      // `finish` takes them apart again.
      return { rows: questionRows((code) => ({ answer: saved?.answers[code], note: saved?.notes[code] })) };
    },
    finish: (rows) => ({ answers: filled(rows, 'answer'), notes: filled(rows, 'note') }),
  },
};
