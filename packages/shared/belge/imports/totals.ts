/*
 * Compares the sum of the rows to apply with a total typed by the user, and decides whether the
 * import may go ahead. checkTotals gives a status with its figures and message; canApplyImport
 * needs only the status, along with the mapping's issues, the number of rows and the user's
 * reason.
 */
import { sumMinor, toMinor } from '../../money/minor.ts';
import { formatInteger } from '../../text/display.ts';
import { parseNumberTR } from '../../text/number-cell.ts';
import type { ImportTotalStatus } from './import-runs.ts';
import type { ImportSpec, ParsedImportRow } from './import-spec.ts';
import type { MappingIssue } from './mapping.ts';

/** Amounts are whole kuruş as text. */
export interface TotalCheck {
  status: ImportTotalStatus;
  computedMinor: string | null;
  declaredMinor: string | null;
  /**
   * Computed less declared, so it is negative when the rows come to less than the source document
   * says.
   */
  differenceMinor: string | null;
  message: string;
}

/** Compares the rows to apply with the total that the user typed from the source document. */
export function checkTotals(
  rows: readonly Pick<ParsedImportRow, 'typed'>[],
  { totalColumn }: Pick<ImportSpec, 'totalColumn'>,
  controlText: string,
  leftOutCount: number,
): TotalCheck {
  const none = { computedMinor: null, declaredMinor: null, differenceMinor: null };
  if (!totalColumn)
    return {
      ...none,
      status: 'tutar-sutunu-yok',
      message: 'Bu içe aktarma türünde toplanacak bir tutar sütunu yok; yalnız satır sayısı kontrol edilir.',
    };
  // A missing or empty amount adds zero, as BigInt('') is 0n. Any other text must be a whole
  // number, or BigInt throws; amounts read as kuruş are.
  const computed = sumMinor(rows.map(({ typed }) => BigInt(typed[totalColumn] ?? '')));
  const computedMinor = String(computed);
  // The computed sum is returned even without a control total, so it can still be shown.
  if (!controlText.trim())
    return {
      ...none,
      status: 'girilmedi',
      computedMinor,
      message:
        'Kaynak belgedeki kontrol toplamı girilmedi. Uygulamadan önce kaynak belgedeki toplamı yazmanız önerilir; yazmadan da uygulayabilirsiniz, ancak işlem özetinde "toplam doğrulanmadı" yazılır.',
    };
  const { value } = parseNumberTR(controlText);
  // Text that can't be read has the same status as no text, and so doesn't stop the import; only
  // the message differs.
  if (!value)
    return {
      ...none,
      status: 'girilmedi',
      computedMinor,
      message: 'Kontrol toplamı tutar olarak okunamadı. 1.234,56 biçiminde yazın.',
    };
  const declared = toMinor(value);
  // Both sides are whole kuruş, so they are compared exactly and a single kuruş counts: 15050 -
  // 15000 = 50 gives "fark", while 0n is falsy and gives "eslesiyor".
  const difference = computed - declared;
  return {
    status: difference ? 'fark' : 'eslesiyor',
    computedMinor,
    declaredMinor: String(declared),
    differenceMinor: String(difference),
    message: difference
      ? differenceText(leftOutCount)
      : 'Uygulanacak satırların toplamı kaynak belgedeki kontrol toplamıyla birebir aynı.',
  };
}

/**
 * Rows left out are the likelier cause of a difference, so they are named first where there are
 * any.
 */
const differenceText = (leftOutCount: number): string =>
  leftOutCount > 0
    ? `Uygulanacak satırların toplamı kontrol toplamından farklı. ${formatInteger(leftOutCount)} satır hatalı ya da mükerrer olduğu için toplama alınmadı; satırları düzeltip dosyayı yeniden seçin ya da farkı gerekçesiyle kabul edin.`
    : 'Uygulanacak satırların toplamı kontrol toplamından farklı. Dosyayı ve kontrol toplamını kaynak belgeyle karşılaştırın ya da farkı gerekçesiyle kabul edin.';

export interface ApplyDecision {
  allowed: boolean;
  reason: string | null;
}

/**
 * The first obstacle gives the reason, so the user mends the mapping before hearing of rows or
 * totals. Only "fark" needs a written reason; a total that wasn't typed doesn't hold the import
 * back.
 */
export function canApplyImport({
  mappingIssues,
  acceptedRowCount,
  total,
  differenceAcceptedReason,
}: {
  mappingIssues: readonly MappingIssue[];
  acceptedRowCount: number;
  total: Pick<TotalCheck, 'status'>;
  differenceAcceptedReason: string;
}): ApplyDecision {
  const refused = (reason: string) => ({ allowed: false, reason });
  if (mappingIssues.length) return refused('Sütun eşlemesinde eksik var; önce eşlemeyi tamamlayın.');
  if (!acceptedRowCount)
    return refused('Uygulanacak geçerli satır yok. Hatalı satırların düzeltme yollarına bakın.');
  if (total.status === 'fark' && !differenceAcceptedReason.trim())
    return refused('Toplam farkı var. Farkı giderin ya da farkı kabul etme gerekçenizi yazın.');
  return { allowed: true, reason: null };
}
