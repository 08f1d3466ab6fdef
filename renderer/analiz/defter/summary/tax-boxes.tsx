import type { BookSummaryDto } from '#shared/contracts/analiz/defter-ozeti.ts';
import { formatPercent } from '#shared/text/display.ts';
import { FigureRows } from '../figure-rows.tsx';

/** VAT, withholding and provisional tax of the span. */
export function TaxBoxes({ summary: { vat, withholding, provisionalTax } }: { summary: BookSummaryDto }) {
  // A single rate would only repeat the total.
  const rates = vat.byRate.length > 1 ? vat.byRate : [];
  return (
    <div className="grid gap-4 lg:grid-cols-2">
      <FigureRows
        title="KDV"
        rows={[
          ...rates.map(({ rate, vat: calculated }) => ({
            label: `Hesaplanan KDV (${rate === null ? 'oranları ayrılmamış satışlar' : formatPercent(rate, 0)})`,
            value: calculated,
          })),
          { label: 'Hesaplanan KDV', value: vat.calculated, bold: true },
          {
            label: 'Satışlarda tevkif edilen KDV',
            value: vat.withheldOnSales,
            hint: 'Alıcı 2 No.lu KDV beyannamesiyle öder.',
          },
          { label: 'İndirilecek KDV', value: vat.deductible },
          { label: 'Ödenecek KDV', value: vat.payable, bold: true },
          { label: 'Sonraki döneme devreden KDV', value: vat.carriedForward },
          {
            label: 'Alışlarda tevkif edilen KDV',
            value: vat.withheldOnPurchases,
            hint: 'Siz 2 No.lu KDV beyannamesiyle ödersiniz.',
          },
        ]}
      />
      <FigureRows
        title="Stopaj ve geçici vergi"
        description={provisionalTax?.note ?? 'Bu aralık için geçici vergi beyan edilmez.'}
        rows={[
          {
            label: 'Hasılattan kesilen stopaj',
            value: withholding.onIncome,
            hint: 'Yıllık vergiden mahsup edilir.',
          },
          {
            label: 'Giderlerde kesilen stopaj',
            value: withholding.onExpenses,
            hint: 'Muhtasar beyannameyle ödenir.',
          },
          ...(withholding.impliedBase
            ? [{ label: 'Stopaja tabi tahmini hasılat', value: withholding.impliedBase }]
            : []),
          ...(provisionalTax?.applicable
            ? [
                { label: 'Geçici vergi matrahı', value: provisionalTax.base, hint: 'Kümülatif kazanç' },
                { label: 'Hesaplanan geçici vergi', value: provisionalTax.computed },
                {
                  label: 'Mahsup sonrası geçici vergi',
                  value: provisionalTax.estimate,
                  hint: 'Tahmini',
                  bold: true,
                },
              ]
            : []),
        ]}
      />
    </div>
  );
}
