/*
 * Judges a trial balance by its summary alone, without seeing the lines, and words each result for
 * the user. `runTrialBalanceChecks` fixes the order: balances, turnovers, unread amounts, line
 * count, zero balances. The turnovers and zero balances are checked only where there are some.
 * Differing turnovers are a mere warning, whereas the other failures are errors. Where the
 * balances differ and unbalanced vouchers are known, the balance message also names them.
 */
import type { ParsedMizan } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { type Decimal, moneyEquals, ZERO } from '../../../money/decimal.ts';
import { formatDateTR } from '../../../text/dates.ts';
import { formatInteger, formatTRY } from '../../../text/display.ts';
import { amountText, type DataQualityCheck } from './check.ts';

/** A voucher of the accounting program whose sides don't agree. */
export interface UnbalancedVoucher {
  voucherNo: string;
  /** Year-month-day. */
  date: string;
  /** Debit minus credit. */
  difference: Decimal;
}

export interface TrialBalanceSummary
  extends Pick<
    ParsedMizan,
    | 'totalDebit'
    | 'totalCredit'
    | 'totalDebitBalance'
    | 'totalCreditBalance'
    | 'zeroBalanceLines'
    | 'parseErrors'
  > {
  /**
   * Must count the same lines as `zeroBalanceLines`, because the check for closed books tests the
   * two for equality.
   */
  lineCount: number;
  unbalancedVouchers?: readonly UnbalancedVoucher[];
  /** May exceed the list. */
  unbalancedVoucherCount?: number;
}

const VOUCHERS_IN_MESSAGE = 5;
const ERRORS_IN_MESSAGE = 5;
/**
 * With 60 errors the message gives the full count and names five rows, while the detail carries
 * the first 50.
 */
const ERRORS_IN_DETAIL = 50;

const differenceText = (a: Decimal, b: Decimal) => formatTRY(a.minus(b).abs());

/**
 * Never less than the list's length, so a missing or too small count can't contradict the vouchers
 * that are named.
 */
const voucherCount = (vouchers: readonly UnbalancedVoucher[], count = 0) => Math.max(count, vouchers.length);

export function voucherSentence(vouchers: readonly UnbalancedVoucher[], count?: number): string {
  const all = voucherCount(vouchers, count);
  const named = vouchers.slice(0, VOUCHERS_IN_MESSAGE);
  // The sign picks the side: a difference of -250 reads as 250 too much in credit, a positive one
  // as too much in debit.
  const names = named.map(
    ({ voucherNo, date, difference }) =>
      `${voucherNo} nolu fiş (${formatDateTR(date)}): ${difference.isNegative() ? 'alacak' : 'borç'} ${formatTRY(difference.abs())} fazla`,
  );
  // With a count of 12 and 8 vouchers in the list, five are named and the rest reads "ve 7 fiş
  // daha".
  const rest = all > named.length ? `; ve ${all - named.length} fiş daha` : '';
  // Starts with a space because it is appended to a finished sentence.
  return ` Kaynak programda borç ve alacak toplamı tutmayan fiş sayısı ${all}: ${names.join('; ')}${rest}. Bu fişleri muhasebe programında düzeltip mizanı yeniden alın.`;
}

function balanceCheck(summary: TrialBalanceSummary): DataQualityCheck {
  const { totalDebitBalance: debit, totalCreditBalance: credit, unbalancedVouchers = [] } = summary;
  // The severity is ERROR even when the check passes, so a reader has to look at `passed` first.
  const check = { checkCode: 'MIZAN_DENKLIGI', severity: 'ERROR' } as const;
  const totals = { totalDebitBalance: amountText(debit), totalCreditBalance: amountText(credit) };
  if (moneyEquals(debit, credit))
    return {
      ...check,
      passed: true,
      message: `Mizan bakiye denkliği sağlandı: borç bakiyeleri ${formatTRY(debit)} = alacak bakiyeleri ${formatTRY(credit)}.`,
      detail: totals,
    };
  const message = `Mizan bakiyeleri denk değil: borç bakiyeleri ${formatTRY(debit)}, alacak bakiyeleri ${formatTRY(credit)}, fark ${differenceText(debit, credit)}.`;
  // Vouchers are mentioned only once the balances differ. Without any, the detail holds just the
  // two totals.
  if (!unbalancedVouchers.length) return { ...check, passed: false, message, detail: totals };
  return {
    ...check,
    passed: false,
    message: message + voucherSentence(unbalancedVouchers, summary.unbalancedVoucherCount),
    detail: {
      ...totals,
      unbalancedVoucherCount: voucherCount(unbalancedVouchers, summary.unbalancedVoucherCount),
      unbalancedVouchers: unbalancedVouchers.map((voucher) => ({
        ...voucher,
        difference: amountText(voucher.difference),
      })),
    },
  };
}

/**
 * Called only if there is a turnover on some side, so a list of bare balances doesn't get a hollow
 * confirmation that zero equals zero.
 */
function turnoverCheck({ totalDebit: debit, totalCredit: credit }: TrialBalanceSummary): DataQualityCheck {
  const passed = moneyEquals(debit, credit);
  return {
    checkCode: 'MIZAN_TUTAR_DENKLIGI',
    severity: 'WARNING',
    passed,
    message: passed
      ? `Borç-alacak tutar denkliği sağlandı: ${formatTRY(debit)} = ${formatTRY(credit)}.`
      : `Borç-alacak tutarları denk değil: borç ${formatTRY(debit)}, alacak ${formatTRY(credit)}, fark ${differenceText(debit, credit)}. Bakiyeler denk olduğu sürece bilanço üretilebilir; yine de kaynak dosyayı kontrol edin.`,
    detail: { totalDebit: amountText(debit), totalCredit: amountText(credit) },
  };
}

function readingCheck({ parseErrors, lineCount }: TrialBalanceSummary): DataQualityCheck {
  const check = { checkCode: 'TUTAR_OKUMA', severity: 'ERROR' } as const;
  // Says only that no row failed to read. It passes for an empty file too, with a count of 0.
  if (!parseErrors.length)
    return {
      ...check,
      passed: true,
      message: `Tüm satırlarda (${formatInteger(lineCount)} satır) tutarlar başarıyla okundu.`,
    };
  const rows = parseErrors.slice(0, ERRORS_IN_MESSAGE).map(({ rowNo }) => `satır ${rowNo}`);
  return {
    ...check,
    passed: false,
    message: `${formatInteger(parseErrors.length)} satırda tutar okunamadı; tahmin yapılmadı (ilk hatalar: ${rows.join(', ')}).`,
    detail: { errors: parseErrors.slice(0, ERRORS_IN_DETAIL) },
  };
}

/**
 * An empty trial balance passes the balance check, as zero equals zero, and may have no reading
 * errors; this check is what makes it fail.
 */
const lineCountCheck = ({ lineCount }: TrialBalanceSummary): DataQualityCheck => ({
  checkCode: 'SATIR_SAYISI',
  severity: 'ERROR',
  passed: lineCount > 0,
  message:
    lineCount > 0
      ? `${lineCount} mizan satırı içe aktarıldı.`
      : 'Dosyada okunabilir mizan satırı bulunamadı (0 satır).',
});

/** A closed year's trial balance holds its turnovers, but nothing of what the company had and owed. */
function zeroBalanceCheck(
  { zeroBalanceLines, lineCount }: TrialBalanceSummary,
  hasTurnovers: boolean,
): DataQualityCheck {
  // With turnovers, 40 zero balances in 40 lines mean closed books, and 39 of 40 are only
  // information. Without turnovers even 40 of 40 stay information, since nothing shows that
  // accounts were closed.
  const isClosed = hasTurnovers && zeroBalanceLines === lineCount;
  return {
    checkCode: 'SIFIR_BAKIYE',
    severity: isClosed ? 'ERROR' : 'INFO',
    passed: !isClosed,
    message: isClosed
      ? 'Hiçbir hesabın dönem sonu bakiyesi yok: mizan kapanış fişinden sonra alınmış. Kapanış fişi kesilmeden önceki mizanı yükleyin ya da kaynağı kapanış fişleri hariç senkronlayın.'
      : `${formatInteger(zeroBalanceLines)} satırın dönem sonu bakiyesi sıfır; bilanço tutarlarına etkisi yok.`,
  };
}

export function runTrialBalanceChecks(summary: TrialBalanceSummary): DataQualityCheck[] {
  // One side is enough: a file with debit turnovers and no credit must still reach the turnover
  // check and fail there.
  const hasTurnovers = !summary.totalDebit.equals(ZERO) || !summary.totalCredit.equals(ZERO);
  return [
    balanceCheck(summary),
    ...(hasTurnovers ? [turnoverCheck(summary)] : []),
    readingCheck(summary),
    lineCountCheck(summary),
    ...(summary.zeroBalanceLines ? [zeroBalanceCheck(summary, hasTurnovers)] : []),
  ];
}
