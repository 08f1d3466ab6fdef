/*
 * Defines the discounted cash flow tool, from its form to the input it sends and the result it
 * shows. Three choices steer it: the approach, the forecast mode and the terminal value method.
 * The form shows the fields that fit the choices, and `toAnalysis` branches on the same choices,
 * so texts left in fields of another branch are neither read nor reported. The five ratios appear
 * once for the whole forecast in the simple mode and once per year in the detailed one, and shared
 * helpers keep their names and signs the same in both.
 */
import { YATIRIM_DCF_ORNEK } from '#shared/karar/yatirim/analysis/samples.ts';
import { DCF_RATIO_LABELS, DCF_RATIOS } from '#shared/karar/yatirim/document/inputs.ts';
import { equityMatrix } from '#shared/karar/yatirim/document/tables.ts';
import {
  DCF_APPROACH_LABELS,
  DCF_APPROACHES,
  DCF_MODE_LABELS,
  DCF_MODES,
  TERMINAL_METHOD_LABELS,
  TERMINAL_METHODS,
} from '#shared/karar/yatirim/kinds.ts';
import { YATIRIM_MAX_DCF_YEARS } from '#shared/karar/yatirim/settings.ts';
import type { DetailsProps, ToolDefinition, ToolForm } from '../frame/definition.ts';
import { CURRENCY, FieldGroup, type FieldSpec, REQUIRED, RowList } from '../frame/fields.tsx';
import { ToolPage } from '../frame/tool-page.tsx';
import {
  amount,
  decimalText,
  listValues,
  pct,
  type Reader,
  rowsOf,
  SIGNED,
  type Values,
} from '../frame/values.ts';
import { HeatTable } from '../views/heat-table.tsx';
import { ResultChart } from '../views/result-chart.tsx';
import { ResultTables } from '../views/result-table.tsx';

/**
 * Names both the list's length and its cells, as in 'advancedYears.0.salesGrowth'. It matches the
 * property of the input.
 */
const YEARS = 'advancedYears';
/**
 * Used for the year count of the simple mode and for the number of blank year rows in the detailed
 * one, so both modes start with the same horizon.
 */
const USUAL_YEARS = 5;

type Ratio = (typeof DCF_RATIOS)[number];

/**
 * Takes the whole input as well as a single year, because both carry the ratios under the same
 * names. A missing ratio becomes an empty text.
 */
const ratioValues = (ratios: Partial<Record<Ratio, string | null>>): Values =>
  Object.fromEntries(DCF_RATIOS.map((name) => [name, pct(ratios[name])]));

/** `read` is told how a message asks for the ratio. */
const readRatios = <T,>(read: (name: Ratio, asked: string, signed: boolean) => T): Record<Ratio, T> => ({
  salesGrowth: read('salesGrowth', 'büyümesini', SIGNED),
  ebitdaMargin: read('ebitdaMargin', 'FAVÖK marjını', SIGNED),
  depreciationRatio: read('depreciationRatio', 'amortisman oranını', false),
  capexRatio: read('capexRatio', 'yatırım harcaması oranını', false),
  workingCapitalRatio: read('workingCapitalRatio', 'işletme sermayesi oranını', SIGNED),
});

/**
 * One set of ratios applies to the whole forecast here. They are read with `rate`, which takes no
 * message, so the wording that readRatios offers is ignored.
 */
const readSimple = (read: Reader) => ({
  firstYearSalesMinor: read.money('firstYearSales'),
  years: read.whole('years', 'Tahmin yılı', 1, YATIRIM_MAX_DCF_YEARS),
  ...readRatios((name, _, signed) => read.rate(name, signed)),
});

/**
 * Each year row is read, blank or not, and its ratios are required. Rows count from 0 and the
 * messages from 1, so a blank growth in row 0 asks '1. yıl büyümesini yazın.' Without `withDebt`
 * the two debt cells become null without being read, so a text left in them from the other
 * approach can't cause an error.
 */
const readDetailed = (read: Reader, withDebt: boolean) => ({
  baseSalesMinor: read.money('baseSales'),
  baseWorkingCapitalMinor: read.money('baseWorkingCapital', SIGNED),
  advancedYears: rowsOf(read.values, YEARS).map((row) => ({
    ...readRatios((name, asked, signed) =>
      read.requiredRate(`${YEARS}.${row}.${name}`, `${row + 1}. yıl ${asked} yazın.`, signed),
    ),
    interestMinor: withDebt ? read.money(`${YEARS}.${row}.interest`) : null,
    netBorrowingMinor: withDebt ? read.money(`${YEARS}.${row}.netBorrowing`, SIGNED) : null,
  })),
});

/**
 * The same specs are single fields in the simple mode and list cells in the detailed one, where
 * the row gives them their prefix.
 */
const RATIO_FIELDS = DCF_RATIOS.map((name): FieldSpec => [name, DCF_RATIO_LABELS[name], 'yuzde', REQUIRED]);
/**
 * Apply to the equity approach only; these names are read in readDetailed when `withDebt` is true.
 */
const DEBT_FIELDS: FieldSpec[] = [
  ['interest', 'Faiz gideri', 'para'],
  ['netBorrowing', 'Net borçlanma', 'para'],
];
const RATIOS_HINT = 'Büyüme dışındaki oranlar o yılın satışına göredir.';

function DcfForm({ form }: { form: ToolForm }) {
  // These are the raw texts, without the fallback that `toAnalysis` applies. The tool's defaults
  // must therefore fill all three: with no mode the form would show the detailed fields while the
  // conversion took 'basit'.
  const { approach, mode, terminalMethod } = form.values;
  // Decides the hint of the discount rate, which is the cost of equity here and WACC otherwise,
  // and whether the debt columns show. `hiddenCells` names the debt cells under either approach,
  // so the list knows of them even while they are off the screen and may still hold texts.
  const toEquity = approach === 'fcfe';
  return (
    <>
      <FieldGroup
        form={form}
        title="Yöntem"
        fields={[
          ['approach', 'Yaklaşım', { labels: DCF_APPROACH_LABELS }],
          ['mode', 'Tahmin biçimi', { labels: DCF_MODE_LABELS }],
          [
            'discountRate',
            'İskonto oranı',
            'yuzde',
            { required: true, hint: toEquity ? 'Özkaynak maliyeti.' : 'WACC.' },
          ],
          ['taxRate', 'Vergi oranı', 'yuzde', REQUIRED],
          CURRENCY,
        ]}
      />
      {mode === 'basit' ? (
        <FieldGroup
          form={form}
          title="Tahmin"
          description={RATIOS_HINT}
          fields={[
            ['firstYearSales', 'İlk yıl satışı', 'para', REQUIRED],
            ['years', 'Tahmin yılı', 'sayi', REQUIRED],
            ...RATIO_FIELDS,
          ]}
        />
      ) : (
        <>
          <FieldGroup
            form={form}
            title="Baz yıl"
            fields={[
              ['baseSales', 'Baz yıl satışı', 'para', REQUIRED],
              ['baseWorkingCapital', 'Baz işletme sermayesi', 'para'],
            ]}
          />
          <RowList
            form={form}
            list={YEARS}
            title="Yıllar"
            description={RATIOS_HINT}
            noun="yıl"
            most={YATIRIM_MAX_DCF_YEARS}
            cells={toEquity ? [...RATIO_FIELDS, ...DEBT_FIELDS] : RATIO_FIELDS}
            hiddenCells={DEBT_FIELDS.map(([name]) => name)}
          />
        </>
      )}
      <FieldGroup
        form={form}
        title="Terminal değer ve özkaynağa geçiş"
        fields={[
          ['terminalMethod', 'Terminal değer yöntemi', { labels: TERMINAL_METHOD_LABELS }],
          terminalMethod === 'gordon'
            ? ['terminalGrowth', 'Terminal büyüme', 'yuzde', REQUIRED]
            : ['exitMultiple', 'Çıkış çarpanı (FD/FAVÖK)', 'sayi', REQUIRED],
          ['netDebt', 'Net borç', 'para', { required: true, hint: 'Nakit fazlası varsa eksi.' }],
          ['minorityInterest', 'Azınlık payları', 'para'],
          ['sharesOutstanding', 'Pay sayısı', 'sayi'],
        ]}
      />
    </>
  );
}

/**
 * The matrix is optional in the result, so the heat table appears only when there is one. The
 * chart draws the cash flow and its present value from the same yearly rows, which makes the
 * effect of discounting visible year by year.
 */
const DcfDetails = ({ result }: DetailsProps<'dcf'>) => (
  <>
    <ResultTables result={result} />
    {result.matrix && <HeatTable matrix={equityMatrix(result.matrix)} currency={result.currency} />}
    <ResultChart
      type="bar"
      title="Akışlar ve bugünkü değerleri"
      rows={result.rows}
      currency={result.currency}
      placeOf={({ year }) => `${year}. yıl`}
      series={[
        ['cashFlow', 'Serbest nakit akışı'],
        ['presentValue', 'Bugünkü değer'],
      ]}
    />
  </>
);

/**
 * The defaults cover both modes at once: `years` for the simple one and blank rows for the
 * detailed one, so switching the mode in a new form finds its fields ready.
 */
const tool: ToolDefinition<'dcf'> = {
  kind: 'dcf',
  explain:
    'Şirketin gelecek yıllarda üreteceği serbest nakdi ve tahmin döneminin sonundaki değerini bugüne indirger. FCFF yaklaşımı firma değerini verir; net borç düşülünce özkaynak değeri kalır. Sonuç iskonto oranına ve terminal varsayıma çok duyarlıdır; matrise de bakın.',
  defaults: {
    approach: 'fcff',
    mode: 'basit',
    years: String(USUAL_YEARS),
    terminalMethod: 'gordon',
    ...listValues(YEARS, [], USUAL_YEARS),
  },
  sample: YATIRIM_DCF_ORNEK,
  // Fills the fields of both modes, whichever one was saved. An input without yearly rows gets
  // five blank ones, and one without `years` gets '5', so a case saved in one mode can be switched
  // to the other.
  valuesFrom: ({ approach, mode, terminalMethod, advancedYears = [], ...input }) => ({
    approach,
    mode,
    terminalMethod,
    ...ratioValues(input),
    firstYearSales: amount(input.firstYearSalesMinor),
    years: String(input.years ?? USUAL_YEARS),
    baseSales: amount(input.baseSalesMinor),
    baseWorkingCapital: amount(input.baseWorkingCapitalMinor),
    ...listValues(
      YEARS,
      advancedYears.map((year) => ({
        ...ratioValues(year),
        interest: amount(year.interestMinor),
        netBorrowing: amount(year.netBorrowingMinor),
      })),
      USUAL_YEARS,
    ),
    taxRate: pct(input.taxRate),
    discountRate: pct(input.discountRate),
    terminalGrowth: pct(input.terminalGrowth),
    exitMultiple: decimalText(input.exitMultiple),
    netDebt: amount(input.netDebtMinor),
    minorityInterest: amount(input.minorityInterestMinor),
    sharesOutstanding: decimalText(input.sharesOutstanding),
  }),
  toAnalysis(read, common) {
    // The choices are settled before anything else is read, because they decide which fields the
    // rest asks for. A missing or unknown text falls back to the same choice that the defaults
    // hold.
    const approach = read.choice('approach', DCF_APPROACHES, 'fcff');
    const mode = read.choice('mode', DCF_MODES, 'basit');
    const terminalMethod = read.choice('terminalMethod', TERMINAL_METHODS, 'gordon');
    // Only the branch in use adds its properties. With 'gordon' the input has `terminalGrowth` and
    // no `exitMultiple`, and the other method has the reverse. Net debt is required and may be
    // negative, for a company with surplus cash. Required fields that are blank leave a message in
    // the errors and reading goes on, so one pass collects the messages for several fields.
    const input = {
      ...common,
      approach,
      mode,
      terminalMethod,
      ...(mode === 'basit' ? readSimple(read) : readDetailed(read, approach === 'fcfe')),
      ...(terminalMethod === 'gordon'
        ? { terminalGrowth: read.rate('terminalGrowth', SIGNED) }
        : { exitMultiple: read.number('exitMultiple') }),
      taxRate: read.requiredRate('taxRate', 'Vergi oranını yazın.'),
      discountRate: read.requiredRate('discountRate', 'İskonto oranını yazın.'),
      netDebtMinor: read.requiredMoney(
        'netDebt',
        'Net borcu yazın (nakit fazlası varsa eksi yazın).',
        SIGNED,
      ),
      minorityInterestMinor: read.money('minorityInterest'),
      sharesOutstanding: read.number('sharesOutstanding'),
    };
    return { kind: 'dcf', input };
  },
  // Net sales belong to a different field in each mode: the first forecast year in the simple one,
  // the base year in the detailed one. Both tax rates lead to the single tax field of the form.
  targets: ({ mode }) => ({
    netSales: { field: mode === 'basit' ? 'firstYearSales' : 'baseSales' },
    ebitdaMargin: { field: 'ebitdaMargin' },
    netDebt: { field: 'netDebt' },
    workingCapital: { field: 'baseWorkingCapital' },
    taxRate: { field: 'taxRate' },
    reducedTaxRate: { field: 'taxRate' },
  }),
  Form: DcfForm,
  Details: DcfDetails,
};

export const DcfPage = () => <ToolPage tool={tool} />;
