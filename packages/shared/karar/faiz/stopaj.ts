// The tax withheld from a deposit's interest.
import { type Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { formatDateTR } from '../../text/dates.ts';
import { DEPOSIT_STOPAJ_CODES, MONTHS_IN_YEAR, TERM_UNIT_LABELS } from '../hesap/constants.ts';
import type { StopajChoice } from '../hesap/inputs.ts';
import {
  addFigure,
  figureWriter,
  type HesapEnv,
  type HesapOutput,
  inputSource,
  missingFigure,
  moneyText,
  percentText,
  quantityText,
} from '../hesap/output.ts';
import { missingParameterNote, readParameter } from '../hesap/parameters.ts';
import { readRate } from '../hesap/readers.ts';

export interface Stopaj {
  /**
   * Null means the rate isn't known, zero that nothing is withheld. The two lead to different
   * results in applyStopaj and mustn't be merged.
   */
  rate: Decimal | null;
  sources: SourceRef[];
  label: string;
  /**
   * Filled only where the ledger has no value for the chosen bucket; it then replaces the general
   * text on the missing figures.
   */
  missingName: string | null;
}

/** What the chosen bucket must fit. */
export interface DepositTerms {
  currency: string;
  term: Decimal | null;
  unit: keyof typeof TERM_UNIT_LABELS;
}

/**
 * Gives a warning text if another bucket suits the deposit better, or null if the choice fits or
 * can't be judged.
 */
function misfit(
  chosen: (typeof DEPOSIT_STOPAJ_CODES.value)[number],
  { currency, term, unit }: DepositTerms,
): string | null {
  if (!term) return null;
  // Buckets have ranges in months and days only, so a term of 2 years is compared as 24 months.
  const length = unit === 'yil' ? term.times(MONTHS_IN_YEAR) : term;
  const fits = ({ ay, gun }: typeof chosen) => {
    const range = unit === 'gun' ? gun : ay;
    // Foreign currency fits only the bucket without ranges, and lira never fits that one.
    if (currency !== 'TRY' || !range) return currency !== 'TRY' && !range;
    // The lower end is left out and the upper one included: 6 months belong to the first bucket, 7
    // to the second.
    return length.greaterThan(range[0]) && length.lessThanOrEqualTo(range[1]);
  };
  // Only the first match, which is why the chosen bucket is tested on its own as well: 183 days
  // fit two buckets, and either choice must pass without a warning. A term of zero fits none and
  // gives no warning.
  const right = DEPOSIT_STOPAJ_CODES.value.find(fits);
  return fits(chosen) || !right
    ? null
    : `Stopaj “${chosen.label}” oranıyla kesildi, ama ${quantityText(term)} ${TERM_UNIT_LABELS[unit]} vadeli ${currency} mevduatın dilimi “${right.label}”. Vade dilimini değiştirin.`;
}

export const NO_STOPAJ_RATE = 'Stopaj oranı bulunamadığı için net faiz hesaplanmadı.';

export function resolveStopaj(
  out: HesapOutput,
  env: HesapEnv,
  errors: string[],
  input: StopajChoice,
  deposit: DepositTerms,
): Stopaj {
  const unknown = { rate: null, sources: [], label: 'Stopaj', missingName: null };
  // No choice at all counts as no withholding, not as an unknown rate.
  if (!input || input.mode === 'yok') return { ...unknown, rate: ZERO, label: 'Stopaj yok' };
  if (input.mode === 'elle') {
    const rate = readRate(errors, input.rate, 'Stopaj oranı');
    // The rate is a fraction here, so 1 stands for 100 percent.
    if (rate?.greaterThan(1)) errors.push('Stopaj oranı yüzde 100’ü aşamaz.');
    const sources = [inputSource('stopaj-orani', 'Elle girilen stopaj oranı')];
    return { ...unknown, rate, sources, ...(rate && { label: `Stopaj ${percentText(rate)} (elle)` }) };
  }
  const bucket = DEPOSIT_STOPAJ_CODES.value.find((entry) => entry.bucket === input.bucket);
  if (!bucket) {
    errors.push('Stopaj için mevduat vade dilimini seçin.');
    return unknown;
  }
  // A misfit only warns; the calculation goes on with the bucket the user chose.
  const warning = misfit(bucket, deposit);
  if (warning) out.warnings.push(warning);
  // A later decision leaves accounts that are open alone until they are renewed.
  const ofDay = `Stopajda hesabın açıldığı veya yenilendiği günün oranı geçerlidir; ${formatDateTR(env.asOf)} gününün oranına bakıldı. Hesap başka bir gün açıldıysa o günün oranını elle girin.`;
  // Several deposits can share one output, and the same note should then appear once.
  if (!out.notes.includes(ofDay)) out.notes.push(ofDay);
  const { value, source } = readParameter(out, env, bucket.code, `Mevduat stopajı — ${bucket.label}`);
  if (!value)
    return {
      ...unknown,
      missingName: missingParameterNote(bucket.code, `Mevduat stopajı (${bucket.label})`, env.asOf),
    };
  return { ...unknown, rate: value, sources: [source], label: `Stopaj ${percentText(value)} (defter)` };
}

/**
 * Writes the tax and the net interest to the output and also returns the net, which is null when
 * the rate is unknown; the caller has to handle that case.
 */
export function applyStopaj(
  out: HesapOutput,
  gross: Decimal,
  stopaj: Stopaj,
  currency: string,
  sources: readonly SourceRef[],
): { net: Decimal | null } {
  const { rate } = stopaj;
  // Catches only null: a zero is a Decimal object and passes on.
  if (!rate) {
    const unknown = missingFigure(stopaj.missingName ?? NO_STOPAJ_RATE, sources, ['Stopaj oranı'], 'para');
    addFigure(out, 'stopaj', 'Stopaj', unknown, 'money', { currency });
    addFigure(out, 'netFaiz', 'Net faiz', unknown, 'money', { currency });
    return { net: null };
  }
  // The tax is rounded and the net taken by subtraction, so both add up to the gross again: 1,000
  // at 15 percent gives 150 and 850.
  const withheld = toMoney(gross.times(rate));
  const net = gross.minus(withheld);
  // With nothing withheld the net equals the gross, so no rows or step are written.
  if (rate.isZero()) return { net };
  const add = figureWriter(out, currency, [...sources, ...stopaj.sources]);
  const money = moneyText(currency);
  add.money('stopaj', 'Stopaj', withheld, stopaj.label);
  add.money('netFaiz', 'Net faiz', net, 'Brüt faiz − stopaj.');
  out.steps.push(
    `Stopaj = ${money(gross)} × ${percentText(rate)} = ${money(withheld)}; net faiz = ${money(net)}`,
  );
  return { net };
}
