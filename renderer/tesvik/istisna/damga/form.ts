// Between the texts of the stamp duty form and its request.
import type { DamgaItem } from '#shared/contracts/tesvik/istisna/damga.ts';
import { isIsoDate } from '#shared/dates/iso-date.ts';
import type { Answer } from '#shared/tesvik/istisna/catalogue.ts';
import { DAMGA_BASIS_DEFS, isMaktu } from '#shared/tesvik/istisna/damga/bases.ts';
import { type DamgaInputDto, fxRateSchema } from '#shared/tesvik/istisna/damga/input.ts';
import type { DamgaDocKind, DamgaExemptionBasis } from '#shared/tesvik/veri/stamp-duty-kinds.ts';
import { readExchangeRate } from '#shared/text/exchange-rate.ts';
import { minorToMoneyText, tryParseMoneyText } from '#shared/text/money-input.ts';
import { typedDecimal } from '../decimal-text.ts';

/**
 * Amounts, rate and copies stay as typed, so an unreadable entry remains in its field until
 * requestOf turns it into a number or an error. requestOf builds the calculation input only: the
 * title, the party, the project, evidenceRef, feeNote and note aren't part of what it returns.
 */
export interface DamgaForm {
  /** The saved record that is being corrected. */
  edited: { id: string; version: number } | null;
  docKind: DamgaDocKind;
  title: string;
  date: string;
  partyName: string;
  partyDomestic: boolean;
  projectId: string;
  currency: string;
  amount: string;
  fxRate: string;
  fxSource: string;
  fxDate: string;
  copies: string;
  basis: DamgaExemptionBasis;
  /**
   * Keyed by the condition keys of the chosen basis. A key without an entry counts as
   * 'bilinmiyor', so an empty object is a valid start.
   */
  answers: Readonly<Record<string, Answer>>;
  evidence: Answer;
  evidenceRef: string;
  otherNote: string;
  fee: string;
  feeNote: string;
  note: string;
}

export const emptyForm = (today: string): DamgaForm => ({
  edited: null,
  docKind: 'hizmet_tedarik_sozlesmesi',
  title: '',
  date: today,
  partyName: '',
  partyDomestic: true,
  projectId: '',
  currency: 'TRY',
  amount: '',
  fxRate: '',
  fxSource: '',
  fxDate: '',
  copies: '1',
  basis: 'yok',
  answers: {},
  evidence: 'bilinmiyor',
  evidenceRef: '',
  otherNote: '',
  fee: '',
  feeNote: '',
  note: '',
});

/**
 * An amount that was never given becomes an empty field, not a zero.
 */
const moneyText = (minor: number | null) => (minor === null ? '' : minorToMoneyText(minor));

/**
 * Fills the form from a saved record; nulls become empty texts because the fields hold strings.
 * The rate with its source and date, the answers and otherNote come from the stored input, and
 * start empty when there is none. A stored rate of "42.125" is shown as "42,125".
 */
export const formOf = (item: DamgaItem): DamgaForm => ({
  edited: { id: item.id, version: item.version },
  docKind: item.docKind,
  title: item.title,
  date: item.docDate,
  partyName: item.partyName ?? '',
  partyDomestic: item.partyDomestic ?? true,
  projectId: item.projectId ?? '',
  currency: item.currency,
  amount: moneyText(item.amountMinor),
  fxRate: typedDecimal(item.input?.fxRate ?? null),
  fxSource: item.input?.fxSource ?? '',
  fxDate: item.input?.fxDate ?? '',
  copies: String(item.copies),
  basis: item.basis,
  answers: item.input?.answers ?? {},
  evidence: item.evidenceState,
  evidenceRef: item.evidenceRef ?? '',
  otherNote: item.input?.otherNote ?? '',
  fee: moneyText(item.feeMinor),
  feeNote: item.feeNote ?? '',
  note: item.note ?? '',
});

export type FormErrors = Partial<Record<string, string>>;

/**
 * Files the message under the field's name and returns null, so that requestOf can go on and
 * collect further errors. An empty text is no error here and gives null as well; "1.250,50" gives
 * 125050.
 */
function readMoney(errors: FormErrors, field: string, text: string): number | null {
  const read = tryParseMoneyText(text);
  if (!read.ok) errors[field] = read.message;
  return read.ok && read.minor !== null ? Number(read.minor) : null;
}

/** The request, or everything that is wrong with the form at once. */
export function requestOf(form: DamgaForm): { input: DamgaInputDto | null; errors: FormErrors } {
  const errors: FormErrors = {};
  const fixed = isMaktu(form.docKind);
  // What the form doesn't show for this paper says nothing, and nobody could correct it.
  const amountMinor = fixed ? null : readMoney(errors, 'amount', form.amount);
  // A currency left over from an earlier kind of paper doesn't count once the duty is fixed.
  const foreign = !fixed && form.currency !== 'TRY';
  const feeMinor = readMoney(errors, 'fee', form.fee);
  if (!isIsoDate(form.date)) errors.date = 'Belge tarihini seçin.';
  // readMoney lets an empty text pass, which suits the optional fee but not the price of a paper
  // taxed by its amount.
  if (!fixed && !form.amount.trim())
    errors.amount = 'Kâğıttaki bedeli yazın; nispi vergi bedele göre hesaplanır.';
  // Emptied unless the price is foreign, so an unreadable rate in a hidden field can't block the
  // request.
  const fxText = foreign ? form.fxRate.trim() : '';
  const fxRate = fxRateSchema.safeParse(readExchangeRate(fxText)).data ?? null;
  if (foreign && !fxText) errors.fxRate = 'Yabancı para için TL kurunu yazın.';
  if (fxText && !fxRate) errors.fxRate = 'Kuru sayı olarak yazın (örneğin 42,5150).';
  // Only whole digits count: "1,5" and an empty text become 0 and fail the next check, as does a
  // typed "0".
  const copies = /^\d+$/.test(form.copies.trim()) ? Number(form.copies) : 0;
  if (copies < 1) errors.copies = 'Nüsha sayısı 1 veya daha büyük bir tam sayı olmalıdır.';
  if (Object.keys(errors).length) return { input: null, errors };
  // The basis decides which answers are sent. Answers under other keys are dropped, and unanswered
  // conditions go out as 'bilinmiyor'.
  const { conditions } = DAMGA_BASIS_DEFS[form.basis];
  return {
    errors,
    input: {
      docKind: form.docKind,
      date: form.date,
      basis: form.basis,
      answers: Object.fromEntries(conditions.map(({ key }) => [key, form.answers[key] ?? 'bilinmiyor'])),
      evidence: form.evidence,
      otherNote: form.otherNote.trim() || null,
      currency: form.currency,
      amountMinor,
      fxRate,
      fxSource: (foreign && form.fxSource.trim()) || null,
      fxDate: (foreign && form.fxDate) || null,
      copies,
      feeMinor,
    },
  };
}
