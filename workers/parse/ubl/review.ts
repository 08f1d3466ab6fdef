import type { UblBulgu, UblFatura } from '#shared/beyanname/efatura/invoice.ts';

/** What the document says beside the amounts that are kept of it, in kuruş. */
export interface OtherTotals {
  linesBeforeDiscounts: number | null;
  /** Charges less discounts on the whole document. */
  adjustment: number;
  /** Taxes beside VAT, less those that the buyer withholds. */
  otherTaxes: number;
  rounding: number;
}

/** Each line may be rounded by a kuruş. */
const toleranceOf = (lineCount: number) => 2 + lineCount;

const sum = (amounts: readonly (number | null)[]) =>
  amounts.reduce<number>((total, minor) => total + (minor ?? 0), 0);

/** What a user has to look at: totals that disagree, and what is missing. */
export function review(
  invoice: Omit<UblFatura, 'dogrulanmali' | 'bulgular'>,
  other: OtherTotals,
): UblBulgu[] {
  const {
    satirlar,
    matrahMinor: base,
    kdvMinor: vat,
    tevkifatMinor,
    odenecekMinor,
    vergiDahilMinor,
  } = invoice;
  const agree = (a: number, b: number | null) =>
    b !== null && Math.abs(a - b) <= toleranceOf(satirlar.length);
  const findings: UblBulgu[] = [];
  const find = (kod: string, ileti: string, farkMinor: number | null = null) =>
    findings.push({ kod, ileti, farkMinor });

  const lines = sum(satirlar.map(({ matrahMinor }) => matrahMinor));
  const { adjustment, linesBeforeDiscounts } = other;
  const discounted = agree(lines + adjustment, base) || (agree(lines, linesBeforeDiscounts) && lines > base);
  if (!satirlar.length) find('SATIR_YOK', 'Faturada mal ya da hizmet satırı yok.');
  else if (!agree(lines, base) && !discounted)
    find(
      'SATIR_TOPLAMI',
      'Satır tutarlarının toplamı, belgenin vergiler hariç toplamıyla tutmuyor.',
      lines - base,
    );

  // A discount on the whole document lowers its VAT below that of the lines.
  const lineVats = satirlar.map(({ kdvMinor }) => kdvMinor);
  if (vat === null) find('KDV_YOK', 'Faturada KDV tutarı yazmıyor.');
  else if (agree(lines, base) && !lineVats.includes(null) && !agree(sum(lineVats), vat))
    find('KDV_TOPLAMI', 'Satırların KDV toplamı, belgenin KDV tutarıyla tutmuyor.', sum(lineVats) - vat);

  const withTaxes = sum([base, vat, other.otherTaxes]);
  const payable = withTaxes - (tevkifatMinor ?? 0) + other.rounding;
  if (!agree(payable, odenecekMinor) && !agree(withTaxes, vergiDahilMinor))
    find(
      'BELGE_TOPLAMI',
      'Ödenecek tutar, matrah ile vergilerin toplamıyla tutmuyor.',
      odenecekMinor - payable,
    );

  if (invoice.kur === null)
    find('KUR_YOK', `Fatura ${invoice.paraBirimi} cinsinden, ancak TL kuru yazmıyor.`);
  if (!invoice.alici.kimlikNo && !invoice.alici.unvan)
    find('ALICI_YOK', 'Faturada alıcının adı ve kimlik numarası yok.');
  return findings;
}
