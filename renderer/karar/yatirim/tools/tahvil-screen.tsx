/*
 * Defines the bond screen for two kinds of security, coupon bonds and bills. The chosen kind
 * selects which maturity fields are drawn and, separately, which are read into the analysis, so
 * the two branches must change together. Price and yield are shared by both kinds. The page
 * component passes the definition to the common tool page.
 */
import { BOND_LIMITS } from '#shared/karar/yatirim/analysis/inputs.ts';
import { YATIRIM_TAHVIL_ORNEK } from '#shared/karar/yatirim/analysis/samples.ts';
import { BOND_KIND_LABELS, BOND_KINDS } from '#shared/karar/yatirim/kinds.ts';
import { BOND_COUPON_FREQUENCIES } from '#shared/karar/yatirim/settings.ts';
import type { DetailsProps, ToolDefinition, ToolForm } from '../frame/definition.ts';
import { CURRENCY, FieldGroup, type FieldSpec, REQUIRED } from '../frame/fields.tsx';
import { ToolPage } from '../frame/tool-page.tsx';
import { amount, countText, pct, type Reader } from '../frame/values.ts';
import { ResultChart } from '../views/result-chart.tsx';
import { ResultTables } from '../views/result-table.tsx';

/**
 * Object keys are strings, so a count of 2 becomes the option '2', which matches the text the form
 * stores and the default below.
 */
const FREQUENCIES = Object.fromEntries(BOND_COUPON_FREQUENCIES.map((count) => [count, `Yılda ${count} kez`]));

const COUPON_FIELDS: FieldSpec[] = [
  ['couponRate', 'Yıllık kupon oranı', 'yuzde', REQUIRED],
  ['couponsPerYear', 'Kupon ödemesi', { labels: FREQUENCIES }],
  ['periods', 'Kalan kupon dönemi', 'sayi', { required: true, hint: 'İçinde bulunulan dönem dahil.' }],
  ['daysSince', 'Son kupondan bu yana gün', 'sayi'],
  ['daysInPeriod', 'Kupon dönemi gün', 'sayi'],
];
const BILL_FIELDS: FieldSpec[] = [['daysToMaturity', 'Vadeye kalan gün', 'sayi', REQUIRED]];

/**
 * The frequency comes from a select as text, hence the Number. Days since the last coupon may be
 * 0, on the coupon day itself, while the coupon period must have at least 1 day.
 */
const readCoupons = (read: Reader) => ({
  couponRate: read.rate('couponRate'),
  couponsPerYear: Number(read.text('couponsPerYear')),
  periods: read.optionalWhole('periods', 'Kalan kupon dönemi', 1, BOND_LIMITS.periods),
  daysSinceLastCoupon: read.optionalWhole('daysSince', 'Son kupondan bu yana gün', 0, BOND_LIMITS.periodDays),
  daysInCouponPeriod: read.optionalWhole('daysInPeriod', 'Kupon dönemi gün', 1, BOND_LIMITS.periodDays),
});

/**
 * Switching the kind swaps the field list but doesn't clear the values of the hidden one.
 */
const BondForm = ({ form }: { form: ToolForm }) => (
  <>
    <FieldGroup
      form={form}
      title="Menkul kıymet"
      fields={[
        ['kind', 'Tür', { labels: BOND_KIND_LABELS }],
        CURRENCY,
        ['faceValue', 'Nominal değer', 'para', REQUIRED],
        ...(form.values.kind === 'kuponlu' ? COUPON_FIELDS : BILL_FIELDS),
      ]}
    />
    <FieldGroup
      form={form}
      title="Fiyat veya getiri"
      description="Birini yazın, diğeri hesaplanır."
      fields={[
        ['price', 'Temiz fiyat', 'para', { hint: 'Nominal değerin tamamı için.' }],
        ['marketYield', 'Yıllık piyasa getirisi', 'yuzde'],
      ]}
    />
  </>
);

/**
 * Each row carries a cash flow and its present value, drawn as two bars at the same period.
 */
const BondDetails = ({ result }: DetailsProps<'tahvil'>) => (
  <>
    <ResultChart
      type="bar"
      title="Akışlar ve bugünkü değerleri"
      rows={result.rows}
      currency={result.currency}
      placeOf={({ period }) => period}
      series={[
        ['cashFlow', 'Akış'],
        ['presentValue', 'Bugünkü değer'],
      ]}
    />
    <ResultTables result={result} />
  </>
);

const tool: ToolDefinition<'tahvil'> = {
  kind: 'tahvil',
  explain:
    'Bir tahvilin veya bononun fiyatından getirisini, getirisinden fiyatını bulur. Alırken ödenen kirli fiyat, temiz fiyat ile son kupondan beri işleyen faizin toplamıdır. Durasyon, faiz değişince fiyatın ne kadar oynayacağını gösterir.',
  defaults: { kind: 'kuponlu', couponsPerYear: '2' },
  sample: YATIRIM_TAHVIL_ORNEK,
  // `daysSince` is built with String and `??` so that a valid 0 is kept as '0' and only a missing
  // value turns blank. A bill has no coupon frequency, so '2' is filled in to keep the select on a
  // choice if the user switches to a coupon bond.
  valuesFrom: (input) => ({
    kind: input.kind,
    faceValue: amount(input.faceValueMinor),
    couponRate: pct(input.couponRate),
    couponsPerYear: countText(input.couponsPerYear) || '2',
    periods: countText(input.periods),
    daysSince: String(input.daysSinceLastCoupon ?? ''),
    daysInPeriod: countText(input.daysInCouponPeriod),
    daysToMaturity: countText(input.daysToMaturity),
    price: amount(input.priceMinor),
    marketYield: pct(input.marketYield),
  }),
  toAnalysis(read, common) {
    const kind = read.choice('kind', BOND_KINDS, 'kuponlu');
    // Reads the chosen kind's terms alone. A stale coupon period left over from a bond therefore
    // can't raise an error on a bill, and the other kind's keys are absent from the input.
    const terms =
      kind === 'kuponlu'
        ? readCoupons(read)
        : {
            daysToMaturity: read.optionalWhole(
              'daysToMaturity',
              'Vadeye kalan gün',
              1,
              BOND_LIMITS.maturityDays,
            ),
          };
    // Price and yield are both read as optional, since the user gives one and the other is
    // computed; this step does not check that one of them is present.
    const input = {
      ...common,
      ...terms,
      kind,
      faceValueMinor: read.requiredMoney('faceValue', 'Nominal değeri yazın.'),
      priceMinor: read.money('price'),
      marketYield: read.rate('marketYield'),
    };
    return { kind: 'tahvil', input };
  },
  Form: BondForm,
  Details: BondDetails,
};

export const TahvilPage = () => <ToolPage tool={tool} />;
