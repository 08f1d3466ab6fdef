// What the tax tools may take over from single-entry books, which have no trial balance.
import { BOOK_TYPE_DEFS } from '#shared/analiz/defter/book-type-defs.ts';
import type { VergiOnerileri } from '#shared/contracts/vergi/vergi-hesap.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { type CompanyType, WITHOUT_PARTNERS } from '#shared/sirket/companies/company-types.ts';
import { formatMoney, readDecimal } from '#shared/text/display.ts';
import { computeView } from '../../analiz/defter/view.ts';
import type { Db } from '../../db/connection.ts';
import { bookTypeOfPeriod } from '../../db/stores/analiz/book-types.ts';
import { namedFiscalYear, periodOfFiscalYear } from '../../db/stores/sirket/fiscal-years.ts';
import { listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { requireCompany } from '../../sirket/companies/company.ts';

type Found = Partial<VergiOnerileri>;

/** Their partners are taxed, not they. */
const PARTNERSHIPS: Readonly<Partial<Record<CompanyType, string>>> = {
  ADI_ORTAKLIK: 'Adi ortaklık',
  KOLLEKTIF: 'Kollektif şirket',
  KOMANDIT: 'Komandit şirket',
};

/** The screen that stands in the place of such a company's statements; none for balance-sheet books. */
export function bookOf(db: Db, companyId: string, periodId: string | null | undefined) {
  const bookType = bookTypeOfPeriod(db, companyId, periodId);
  const { sentence, summaryRoute, summaryTitle } = BOOK_TYPE_DEFS[bookType];
  return summaryRoute && summaryTitle
    ? { bookType, sentence, ozetEkrani: { baslik: summaryTitle, yol: summaryRoute } }
    : null;
}

/** Of a year that is kept in quarters the last one: its summary is the whole year's. */
function periodWithYearsEnd(db: Db, companyId: string, year: number) {
  const { endDate } = namedFiscalYear(db, companyId, year);
  return (
    periodOfFiscalYear(db, companyId, year) ??
    listFiscalPeriods(db, companyId).find((period) => period.endDate === endDate)
  );
}

/** The year's earnings for the annual return, of which the book keeps the parts. */
export function defterKazanci(db: Db, companyId: string, year: number | null): Found {
  const period = year ? periodWithYearsEnd(db, companyId, year) : undefined;
  const book = bookOf(db, companyId, period?.id);
  if (!book) return {};
  const { bookType, sentence, ozetEkrani } = book;
  if (WITHOUT_PARTNERS.includes(requireCompany(db, companyId).companyType))
    return {
      reason: 'Dernek, vakıf ve site yönetimi gelir vergisi beyannamesi vermez (GVK md. 1).',
      ozetEkrani,
    };
  if (bookType === 'basit_usul')
    return { reason: `${sentence} Kazancı gelir vergisinden müstesnadır (GVK mük. md. 20/A).`, ozetEkrani };
  const partnership = PARTNERSHIPS[requireCompany(db, companyId).companyType];
  const summary = period && computeView(db, companyId, period.id, 'yil').summary;
  const profit = summary && summary.profit.status !== 'kismi' ? readDecimal(summary.profit.value) : null;
  const reasons = (summary ? summary.profit.missing : null) ?? [];
  if (!period || !summary || !profit)
    return {
      reason: [
        `${sentence} ${year ?? 'Bu'} yılının kazancı hesap özetinde henüz tam değil; özeti tamamlayın ya da tutarları elle girin.`,
        ...reasons.filter((name) => name.endsWith('.')),
      ].join(' '),
      ozetEkrani,
    };
  if (partnership)
    return {
      reason: `${partnership} gelir vergisi beyannamesi vermez: her ortak kazançtaki payını kendi beyannamesinde bildirir (GVK md. 37). ${period.label} kazancı ${formatMoney(profit)}; yalnız beyanname verecek ortağın payını elle girin.`,
      ozetEkrani,
    };
  const revenue = readDecimal((summary.kind === 'isletme' ? summary.revenue : summary.collectedIncome).value);
  // Stock that grew by more than was spent has no place among the costs.
  const costs = Decimal.max(revenue?.minus(profit) ?? ZERO, ZERO);
  return {
    reason: `${period.label} döneminin hesap özetinden.`,
    ozetEkrani,
    defterKazanci: {
      tur: summary.kind === 'isletme' ? 'ticari' : 'serbestMeslek',
      kazanc: summary.profit,
      brutMinor: decimalToMinor(profit.plus(costs)),
      giderMinor: decimalToMinor(costs),
      stopajMinor: decimalToMinor(readDecimal(summary.withholding.onIncome.value) ?? ZERO),
    },
  };
}
