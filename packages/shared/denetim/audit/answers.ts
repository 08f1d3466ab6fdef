// What only the user can tell. Money is kuruş; an amount that was left empty is none, never zero.
import { z } from 'zod';
import { isoDateSchema, monthSchema, optionalDate, optionalText, orNone } from '../../contracts/fields.ts';
import { formatMonthOrYear } from '../../text/dates.ts';
import { KURGAN_ANSWERS } from './kurgan-questions.ts';

/** The period label of answers about the whole company. */
export const AUDIT_GENERAL_PERIOD = 'genel';

/**
 * The list from which AnswerKind is derived. A kind added here doesn't compile until it has a
 * label in AUDIT_ANSWER_KIND_TEXT and a schema in ANSWER_SCHEMAS.
 */
export const AUDIT_ANSWER_KINDS = [
  'kdv_beyan',
  'beyan_uyum',
  'banka_pos',
  'sgk',
  'profil',
  'tedarikci',
  'iliskili',
  'kurgan_anket',
  'uyum_sartlari',
  'yazi',
] as const;
export type AnswerKind = (typeof AUDIT_ANSWER_KINDS)[number];
export const AUDIT_ANSWER_KIND_TEXT: Readonly<Record<AnswerKind, string>> = {
  kdv_beyan: 'KDV özetleri',
  beyan_uyum: 'Beyan uyumu',
  banka_pos: 'POS ve banka',
  sgk: 'SGK ve çalışanlar',
  profil: 'Şirket profili',
  tedarikci: 'Tedarikçi listesi',
  iliskili: 'İlişkili kişi işlemleri',
  kurgan_anket: 'KURGAN soruları',
  uyum_sartlari: 'Uyum şartları',
  yazi: 'Gelen yazı',
};

/** Sums over the audited period: those of a year say nothing of its first months. */
const SUMMED_KINDS: readonly AnswerKind[] = ['banka_pos', 'sgk', 'beyan_uyum'];

export interface AnswerPeriods {
  /** The audited year. */
  periodLabel: string;
  /** The audited months ("2026-01/2026-03"), where they are a part of the year. */
  partLabel: string | null;
}

/** Under which period the answers of a kind are kept. */
export function answerPeriodOf(kind: AnswerKind, { periodLabel, partLabel }: AnswerPeriods): string {
  // Facts about the company itself are kept once, so they don't have to be entered again for
  // another year.
  if (kind === 'profil') return AUDIT_GENERAL_PERIOD;
  // For "2026" with the part "2026-01/2026-03", banka_pos is kept under the part and kdv_beyan
  // under "2026". Without a part, both fall back to the year.
  return (SUMMED_KINDS.includes(kind) && partLabel) || periodLabel;
}

/** "2026", "Ocak 2026–Mart 2026" */
export const answerPeriodText = (label: string): string =>
  label === AUDIT_GENERAL_PERIOD ? 'şirket geneli' : label.split('/').map(formatMonthOrYear).join('–');

export const AUDIT_INPUT_SOURCE_TEXT = {
  banka: 'Banka ekstrelerinden',
  bordro: 'SGK çalışan kayıtlarından',
  beyanname: 'Verilmiş beyannamelerden',
  muavin: 'Muavinden',
} as const;
export type SystemSource = keyof typeof AUDIT_INPUT_SOURCE_TEXT;

/**
 * The keys of these label tables are the values that answers store; the texts are for display. A
 * label can be reworded freely, but a stored answer whose key is renamed or removed no longer
 * passes its schema, and readPayload then gives none.
 */
export const YES_NO_TEXT = { evet: 'Evet', hayir: 'Hayır', bilinmiyor: 'Bilinmiyor' } as const;
export const PRESENCE_TEXT = { yok: 'Yok', var: 'Var', bilinmiyor: 'Bilinmiyor' } as const;
export const CORRECTION_TYPE_TEXT = {
  kurumlar: 'Kurumlar vergisi',
  gelir: 'Gelir vergisi',
  gecici: 'Geçici vergi',
  kdv: 'KDV',
  diger: 'Diğer',
} as const;
export const CORRECTION_DIRECTION_TEXT = { azaltan: 'Vergiyi azaltan', artiran: 'Vergiyi artıran' } as const;
export const RELATED_DIRECTION_TEXT = {
  alis: 'Alış',
  satis: 'Satış',
  borc_alma: 'Borç alma',
  borc_verme: 'Borç verme',
} as const;
export const LETTER_LABELS = {
  izaha_davet: 'izaha davet yazısı',
  kurgan_bilgi_isteme: 'KURGAN bilgi isteme yazısı',
} as const;
export const LETTER_STATUS_TEXT = {
  acik: 'Yanıt bekliyor',
  yanitlandi: 'Yanıtlandı',
  kapandi: 'Kapandı',
} as const;

/**
 * Makes the keys of a label table the allowed values, so labels and schema can't drift apart. The
 * filter removes nothing: it is there for the type, because Object.keys gives plain strings.
 */
const oneOf = <Key extends string>(labels: Readonly<Record<Key, string>>) =>
  z.enum(Object.keys(labels).filter((key): key is Key => key in labels));

/**
 * A question left out reads as "bilinmiyor", so rows have a value here and isMarkedSupplier and
 * isMarkedParty can compare with that one word.
 */
const yesNo = oneOf(YES_NO_TEXT).default('bilinmiyor');
const presence = oneOf(PRESENCE_TEXT).default('bilinmiyor');
/**
 * Whole numbers from zero up; a fraction of a kuruş is refused.
 */
const minor = z.int().min(0, 'Tutar negatif olamaz.');
const amount = orNone(minor);
/**
 * For tax bases, which fall below zero in a year of losses.
 */
const signed = orNone(z.int());
const count = orNone(z.int().min(0).max(1_000_000));
/**
 * Trimmed before its length is checked, so a name of spaces alone is refused with the given
 * message.
 */
const name = (message: string) => z.string().trim().min(1, message).max(300);
const note = z.string().max(2000);
/** The ledger's counterparty whose marks the row holds; its amount is then always the ledger's. */
const ledgerKey = optionalText(200);
const MOST_ROWS = 5000;

/**
 * One month of VAT figures. An amount may be missing, but the month may not: ANSWER_SCHEMAS tells
 * the rows apart by it.
 */
const vatMonthSchema = z.object({
  month: monthSchema,
  matrahMinor: amount,
  hesaplananMinor: amount,
  indirilecekMinor: amount,
  devredenMinor: amount,
  odenecekMinor: amount,
  iadeMinor: amount,
  tevkifatliAlimMinor: amount,
  kdv2: z.boolean().default(false),
});
export type VatMonthRow = z.output<typeof vatMonthSchema>;

/**
 * Unlike the amounts of a VAT month, the purchase amount is required here: a supplier without one
 * is refused, though zero passes.
 */
export const supplierRowSchema = z.object({
  ledgerKey,
  name: name('Her tedarikçinin adını yazın.'),
  purchaseMinor: z.int('Her tedarikçinin alış tutarını yazın.').min(0, 'Tutar negatif olamaz.'),
  negativeFinding: yesNo,
  newCompany: yesNo,
  paidByBank: yesNo,
  deliveryDocs: yesNo,
});
export type SupplierRow = z.output<typeof supplierRowSchema>;

/**
 * Shared by the other party's name and the kind of relation, which is why its message asks for
 * both.
 */
const party = name('Her işlem için karşı tarafı ve ilişki türünü yazın.');
/**
 * The price deviation stays text, with a point for decimals: "-30" and "12.5" pass, while "12,5",
 * "+5" and "%30" are refused.
 */
export const relatedRowSchema = z.object({
  ledgerKey,
  name: party,
  relation: party,
  direction: oneOf(RELATED_DIRECTION_TEXT),
  amountMinor: minor,
  abroad: z.boolean().default(false),
  documented: yesNo,
  interestCharged: yesNo,
  priceDeviation: orNone(
    z.string().regex(/^-?\d{1,6}(\.\d{1,4})?$/, 'Emsal sapmasını -30 gibi yüzde olarak yazın.'),
  ),
});
export type RelatedRow = z.output<typeof relatedRowSchema>;

/**
 * A letter received and what has been done about it. Its two days are compared as text, which
 * works because year-month-day sorts as dates do: received on 2026-02-10, it may be due on that
 * same day but not on 2026-02-09. The checklist is kept by question code, and a question may have
 * a note before it has an answer.
 */
export const yaziPayloadSchema = z
  .object({
    kind: oneOf(LETTER_LABELS),
    subject: name('Yazının konusunu yazın.'),
    number: optionalText(100),
    receivedOn: isoDateSchema,
    dueOn: isoDateSchema,
    status: oneOf(LETTER_STATUS_TEXT).default('acik'),
    checklist: z
      .record(
        z.string().max(20),
        z.object({ answer: z.enum(KURGAN_ANSWERS).optional(), note: note.default('') }),
      )
      .default({}),
    evidence: z
      .array(z.object({ name: name('Her kanıt belgesinin adını yazın.'), note: note.default('') }))
      .max(200)
      .default([]),
  })
  .refine(({ receivedOn, dueOn }) => dueOn >= receivedOn, 'Son gün tebliğ tarihinden önce olamaz.');
export type Letter = z.output<typeof yaziPayloadSchema>;

/**
 * The amount may be left empty, but the type, the direction and the corrected period may not.
 */
const correctionSchema = z.object({
  tur: oneOf(CORRECTION_TYPE_TEXT),
  yon: oneOf(CORRECTION_DIRECTION_TEXT),
  donem: name('Her düzeltme için düzeltilen dönemi yazın.'),
  tutarMinor: amount,
});

/**
 * One schema per kind, which "satisfies" checks without widening them, so that Payloads can still
 * read each one's exact output. The months of kdv_beyan must differ: two rows for 2026-01 make a
 * set of one against two rows and are refused, while an empty list passes.
 */
export const ANSWER_SCHEMAS = {
  kdv_beyan: z.object({
    months: z
      .array(vatMonthSchema)
      .max(120)
      .refine(
        (rows) => new Set(rows.map(({ month }) => month)).size === rows.length,
        'Her ayı bir kez yazın.',
      ),
  }),
  beyan_uyum: z.object({
    geciciMatrahMinor: signed,
    yillikMatrahMinor: signed,
    eBelgeSatisToplamMinor: amount,
    baToplamMinor: amount,
    bsToplamMinor: amount,
    defterAlisToplamMinor: amount,
    defterSatisToplamMinor: amount,
    edefterBeratZamaninda: yesNo,
    /** None while unanswered; empty when none was filed. */
    duzeltmeler: orNone(z.array(correctionSchema).max(200)),
  }),
  banka_pos: z.object({
    ticariTahsilatMinor: amount,
    posTahsilatMinor: amount,
    nakitSatisMinor: amount,
    alinanCekToplamMinor: amount,
  }),
  sgk: z.object({
    averageEmployees: count,
    premiumPaidMinor: amount,
    premiumBaseMinor: amount,
    serviceInvoicesMinor: amount,
  }),
  profil: z.object({ foundedOn: optionalDate, sameOwnerCompanyCount: count, previousIzahRejected: yesNo }),
  tedarikci: z.object({ rows: z.array(supplierRowSchema).max(MOST_ROWS) }),
  iliskili: z.object({ rows: z.array(relatedRowSchema).max(MOST_ROWS) }),
  kurgan_anket: z.object({
    answers: z.record(z.string().max(20), z.enum(KURGAN_ANSWERS)),
    notes: z.record(z.string().max(20), note).default({}),
  }),
  uyum_sartlari: z.object({
    onTimeFilings: yesNo,
    finalizedAssessment: presence,
    art359: presence,
    assessmentAmountMinor: amount,
    overdueDebtMinor: amount,
  }),
  yazi: yaziPayloadSchema,
} as const satisfies Record<AnswerKind, z.ZodType>;
export type Payloads = { [Kind in AnswerKind]: z.output<(typeof ANSWER_SCHEMAS)[Kind]> };

/**
 * The same schemas, typed by kind. Through this readPayload can look one up by a kind known only
 * to its caller and still return the payload type that belongs to it.
 */
const SCHEMA_OF: { [Kind in AnswerKind]: z.ZodType<Payloads[Kind]> } = ANSWER_SCHEMAS;

/** None for a payload that doesn't have the form of its kind. */
export const readPayload = <Kind extends AnswerKind>(
  kind: Kind,
  payload: unknown,
): Payloads[Kind] | undefined => SCHEMA_OF[kind].safeParse(payload).data;

/**
 * A "hayir" is a mark as much as an "evet": what counts is that the user has answered.
 */
export const isMarkedSupplier = ({
  negativeFinding,
  newCompany,
  paidByBank,
  deliveryDocs,
}: SupplierRow): boolean =>
  [negativeFinding, newCompany, paidByBank, deliveryDocs].some((mark) => mark !== 'bilinmiyor');

/**
 * Dealings abroad have no unknown state, so false there says nothing and marks nothing. A price
 * deviation of "0" does mark the row, since it was entered.
 */
export const isMarkedParty = ({ abroad, documented, interestCharged, priceDeviation }: RelatedRow): boolean =>
  abroad || documented !== 'bilinmiyor' || interestCharged !== 'bilinmiyor' || priceDeviation !== null;
