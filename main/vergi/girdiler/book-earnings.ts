// What the tax tools may take over from single-entry books, which have no trial balance.
import { BOOK_TYPE_DEFS } from '#shared/analiz/defter/book-type-defs.ts';
import type { BookSummaryDto } from '#shared/contracts/analiz/defter-ozeti.ts';
import type { VergiOnerileri } from '#shared/contracts/vergi/vergi-hesap.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { WITHOUT_PARTNERS } from '#shared/sirket/companies/company-types.ts';
import { readDecimal } from '#shared/text/display.ts';
import { computeView } from '../../analiz/defter/view.ts';
import type { Db } from '../../db/connection.ts';
import { bookTypeOfPeriod } from '../../db/stores/analiz/book-types.ts';
import { periodOfFiscalYear } from '../../db/stores/sirket/fiscal-years.ts';
import { requireCompany } from '../../sirket/companies/company.ts';

type Found = Partial<VergiOnerileri>;

/** The screen that stands in the place of such a company's statements; none for balance-sheet books. */
export function bookOf(db: Db, companyId: string, periodId: string | null | undefined) {
  const bookType = bookTypeOfPeriod(db, companyId, periodId);
  const { sentence, summaryRoute, summaryTitle } = BOOK_TYPE_DEFS[bookType];
  return summaryRoute && summaryTitle
    ? { bookType, sentence, ozetEkrani: { baslik: summaryTitle, yol: summaryRoute } }
    : null;
}

/** A self-employed person sets off what was withheld from the fees that were collected. */
function setOffOf(summary: BookSummaryDto): Decimal {
  const withheld = readDecimal(summary.withholding.onIncome.value) ?? ZERO;
  if (summary.kind === 'isletme') return withheld;
  const [collected, net] = [
    readDecimal(summary.collectedIncome.value),
    readDecimal(summary.netCollection.value),
  ];
  return collected && net ? collected.minus(net) : withheld;
}

/** The year's earnings for the annual return, of which the book keeps the parts. */
export function defterKazanci(db: Db, companyId: string, year: number | null): Found {
  const period = year ? periodOfFiscalYear(db, companyId, year) : undefined;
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
      stopajMinor: decimalToMinor(setOffOf(summary)),
    },
  };
}
