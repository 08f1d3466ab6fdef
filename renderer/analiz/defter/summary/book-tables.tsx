/*
 * Lays out the computed book summary as tables, one component for business books and one for
 * freelance books. The figures arrive ready: nothing is added up here, and the hints merely tell
 * how they come about. Both end with the same extra rows for spending that isn't among the
 * expenses. There, non-deductible expenses appear just when their value is a number other than
 * zero, so null and "0.00" both hide the row.
 */
import type {
  BusinessBookSummaryDto,
  FreelanceBookSummaryDto,
} from '#shared/contracts/analiz/defter-ozeti.ts';
import { FigureRows } from '../figure-rows.tsx';

/** What was spent and isn't among the expenses. */
const spentBesideRows = ({
  fixedAssetPurchases,
  nonDeductible,
}: BusinessBookSummaryDto | FreelanceBookSummaryDto) => [
  {
    label: 'Demirbaş alımları',
    value: fixedAssetPurchases,
    hint: 'Doğrudan gider yazılmaz; amortisman yoluyla gider olur (bilgi).',
  },
  ...(Number(nonDeductible.value)
    ? [
        {
          label: 'Kanunen kabul edilmeyen giderler',
          value: nonDeductible,
          hint: 'Kârı azaltmaz, KDV’si indirilmez (bilgi).',
        },
      ]
    : []),
];

/**
 * An example of how the rows hang together: opening stock 100, purchases 500 and expenses 80 make
 * an expense side of 680; sales 700, other income 20 and closing stock 150 make an income side of
 * 870. The profit is 870 − 680 = 190. By the other way, cost of goods sold is 100 + 500 − 150 =
 * 450 and gross profit 700 − 450 = 250; adding 20 and taking off 80 gives 190 again.
 */
export function IsletmeTables({ summary }: { summary: BusinessBookSummaryDto }) {
  const { expenseSide, incomeSide, costOfGoodsSold, grossProfit, profit } = summary;
  return (
    <>
      <div className="grid gap-4 lg:grid-cols-2">
        <FigureRows
          title="Gider tarafı"
          description="Dönem başı emtia + dönem içi alışlar + giderler"
          caption="İşletme hesabı özeti gider tarafı"
          rows={[
            { label: 'Dönem başı emtia mevcudu', value: expenseSide.openingStock },
            { label: 'Dönem içinde satın alınan emtia', value: expenseSide.purchases },
            { label: 'Giderler', value: expenseSide.expenses },
            { label: 'Gider tarafı toplamı', value: expenseSide.total, bold: true },
          ]}
        />
        <FigureRows
          title="Gelir tarafı"
          description="Satışlar + diğer hasılat + dönem sonu emtia"
          caption="İşletme hesabı özeti gelir tarafı"
          rows={[
            { label: 'Satılan emtia bedeli (satışlar)', value: incomeSide.sales },
            { label: 'Diğer hasılat', value: incomeSide.otherIncome },
            { label: 'Dönem sonu emtia mevcudu', value: incomeSide.closingStock },
            { label: 'Gelir tarafı toplamı', value: incomeSide.total, bold: true },
          ]}
        />
      </div>
      <FigureRows
        title="Kâr hesabı"
        description="GVK md. 39: gelir ve gider farkı; emtia alım satımında mevcut düzeltmesiyle."
        rows={[
          {
            label: 'Satılan emtia maliyeti',
            value: costOfGoodsSold,
            hint: 'Dönem başı emtia + alışlar − dönem sonu emtia',
          },
          { label: 'Brüt kâr', value: grossProfit, hint: 'Satışlar − satılan emtia maliyeti' },
          { label: 'Dönem kârı / zararı', value: profit, hint: 'Gelir tarafı − gider tarafı', bold: true },
          ...spentBesideRows(summary),
        ]}
      />
    </>
  );
}

/**
 * Here income counts when it is collected, so the uncollected part is shown for information and
 * stays out of the profit. With 1000 collected, 300 of expenses and 200 withheld, the profit is
 * 700 and the collection after withholding 800: withholding lowers the cash received, not the
 * profit.
 */
export function FreelanceTables({ summary }: { summary: FreelanceBookSummaryDto }) {
  // Of withholding, just the part taken from income is shown, as that is what netCollection
  // subtracts.
  const { collectedIncome, uncollectedIncome, grossIncome, expenses, profit, withholding, netCollection } =
    summary;
  return (
    <div className="grid gap-4 lg:grid-cols-2">
      <FigureRows
        title="Hasılat"
        description="Tahsil esası (GVK md. 67): yalnız tahsil edilen hasılat kazanca girer."
        caption="Serbest meslek hasılatı"
        rows={[
          { label: 'Tahsil edilen hasılat', value: collectedIncome, bold: true },
          {
            label: 'Tahsil edilmemiş hasılat',
            value: uncollectedIncome,
            hint: 'Bilgi; tahsil edildiği dönemde hasılat olur.',
          },
          { label: 'Kayıtlı toplam hasılat', value: grossIncome },
        ]}
      />
      <FigureRows
        title="Gider ve kazanç"
        description="GVK md. 68 giderleri indirilir; stopaj vergiden mahsup edilir."
        caption="Serbest meslek gider ve kazancı"
        rows={[
          { label: 'Giderler', value: expenses },
          {
            label: 'Serbest meslek kazancı',
            value: profit,
            hint: 'Tahsil edilen hasılat − giderler',
            bold: true,
          },
          { label: 'Hasılattan kesilen stopaj', value: withholding.onIncome, hint: 'GVK md. 94/2' },
          {
            label: 'Stopaj sonrası tahsilat',
            value: netCollection,
            hint: 'Tahsil edilen hasılat − ondan kesilen stopaj',
          },
          ...spentBesideRows(summary),
        ]}
      />
    </div>
  );
}
