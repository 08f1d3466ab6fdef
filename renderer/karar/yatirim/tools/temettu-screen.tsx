/*
 * Defines the dividend screen: per-share figures, two optional valuation models and a dividend
 * history. A model whose fields are all blank is passed on as null, while one filled field turns
 * the group on and makes its key inputs required. Per-share values travel as plain decimals rather
 * than in minor currency units, so they use the number readers and `decimalText` instead of the
 * money ones.
 */
import { LONGEST_HIGH_GROWTH, MOST_HISTORY_YEARS } from '#shared/karar/yatirim/analysis/inputs.ts';
import { YATIRIM_TEMETTU_ORNEK } from '#shared/karar/yatirim/analysis/samples.ts';
import type { DetailsProps, ToolDefinition, ToolForm } from '../frame/definition.ts';
import { CURRENCY, FieldGroup, RowList } from '../frame/fields.tsx';
import { ToolPage } from '../frame/tool-page.tsx';
import { countText, decimalText, listValues, pct, type Reader, rowsOf, SIGNED } from '../frame/values.ts';
import { ResultChart } from '../views/result-chart.tsx';
import { ResultTables } from '../views/result-table.tsx';

/**
 * Growth and required return become mandatory once any of the three fields is filled, while the
 * next dividend may stay blank. Growth is signed, so a shrinking dividend can be entered; the
 * required return is not.
 */
const readGordon = (read: Reader) =>
  read.any('gordonNext', 'gordonGrowth', 'gordonReturn')
    ? {
        nextDividend: read.number('gordonNext'),
        growth: read.requiredRate('gordonGrowth', 'Gordon için büyüme oranını yazın.', SIGNED),
        requiredReturn: read.requiredRate('gordonReturn', 'Gordon için beklenen getiriyi yazın.'),
      }
    : null;

/**
 * All five inputs are needed together: typing just the current dividend reports the other four.
 * The number of high-growth years must lie between 1 and the shared limit.
 */
const readTwoStage = (read: Reader) =>
  read.any('tsCurrent', 'tsHighGrowth', 'tsHighYears', 'tsStableGrowth', 'tsReturn')
    ? {
        currentDividend: read.requiredNumber('tsCurrent', 'Güncel temettüyü yazın.'),
        highGrowth: read.requiredRate('tsHighGrowth', 'Yüksek büyüme oranını yazın.', SIGNED),
        highYears: read.whole('tsHighYears', 'Yüksek büyüme dönemi', 1, LONGEST_HIGH_GROWTH),
        stableGrowth: read.requiredRate('tsStableGrowth', 'Kalıcı büyüme oranını yazın.', SIGNED),
        requiredReturn: read.requiredRate('tsReturn', 'Beklenen getiriyi yazın.'),
      }
    : null;

/**
 * Turns the rows into a list of year and dividend pairs, in row order.
 */
const readHistory = (read: Reader) =>
  rowsOf(read.values, 'history').flatMap((row) => {
    const [year, dividend] = [`history.${row}.year`, `history.${row}.dividend`];
    // A fully blank row vanishes, because flatMap flattens the empty array away. A row with only
    // one cell filled goes on, and the missing cell is reported.
    if (!read.any(year, dividend)) return [];
    // flatMap keeps a returned object as a single element, so it needs no array around it.
    return {
      year: read.whole(year, 'Yıl', 1900, 2200),
      dividend: read.requiredNumber(dividend, 'Temettüyü yazın.'),
    };
  });

/**
 * The two model groups may be left blank, so none of their fields is marked required here;
 * `readGordon` and `readTwoStage` enforce that once a group is in use.
 */
const DividendForm = ({ form }: { form: ToolForm }) => (
  <>
    <FieldGroup
      form={form}
      title="Hisse başına değerler"
      fields={[
        ['price', 'Hisse fiyatı', 'sayi'],
        ['dividendPerShare', 'Temettü', 'sayi'],
        ['earningsPerShare', 'Hisse başına kâr', 'sayi'],
        ['priorDividendPerShare', 'Önceki temettü', 'sayi'],
        CURRENCY,
      ]}
    />
    <FieldGroup
      form={form}
      title="Gordon modeli"
      description="Temettü hep aynı oranla büyür. Kullanmayacaksanız boş bırakın."
      fields={[
        ['gordonGrowth', 'Büyüme oranı', 'yuzde'],
        ['gordonReturn', 'Beklenen getiri', 'yuzde'],
        ['gordonNext', 'Gelecek temettü', 'sayi', { hint: 'Boşsa temettü bir yıl büyütülür.' }],
      ]}
    />
    <FieldGroup
      form={form}
      title="İki aşamalı model"
      description="Önce hızlı, sonra kalıcı büyüme. Kullanmayacaksanız boş bırakın."
      fields={[
        ['tsCurrent', 'Güncel temettü', 'sayi'],
        ['tsReturn', 'Beklenen getiri', 'yuzde'],
        ['tsHighGrowth', 'Yüksek büyüme', 'yuzde'],
        ['tsHighYears', 'Yüksek büyüme dönemi', 'sayi', { hint: 'Yıl sayısı.' }],
        ['tsStableGrowth', 'Kalıcı büyüme', 'yuzde'],
      ]}
    />
    <RowList
      form={form}
      list="history"
      title="Temettü geçmişi"
      noun="yıl"
      most={MOST_HISTORY_YEARS}
      cells={[
        ['year', 'Yıl', 'sayi'],
        ['dividend', 'Temettü', 'sayi'],
      ]}
    />
  </>
);

function DividendDetails({ result }: DetailsProps<'temettu'>) {
  // Past and projected dividends share one axis but belong to different series, so each row sets
  // the other series to null rather than 0, which would claim a dividend of zero. A past year
  // shows as '2023', while projected year 1 shows as '+1 yıl', because the model counts years from
  // now.
  const rows = [
    ...result.history.map(({ year, dividend }) => ({ place: String(year), paid: dividend, expected: null })),
    ...result.twoStageRows.map(({ year, dividend }) => ({
      place: `+${year} yıl`,
      paid: null,
      expected: dividend,
    })),
  ];
  return (
    <>
      <ResultChart
        type="bar"
        title="Hisse başına temettü"
        valueFormat="ratio"
        rows={rows}
        placeOf={({ place }) => place}
        series={[
          ['paid', 'Ödenen'],
          ['expected', 'İki aşamalı modelde beklenen'],
        ]}
      />
      <ResultTables result={result} />
    </>
  );
}

const tool: ToolDefinition<'temettu'> = {
  kind: 'temettu',
  explain:
    'Bir hissenin temettüsünün fiyatına ve kârına oranını, yıllar içindeki büyümesini ve temettülerin bugünkü değerine göre hissenin ne ettiğini gösterir. Modeller yalnız beklenen getiri kalıcı büyümeden büyükse sonuç verir.',
  defaults: {},
  sample: YATIRIM_TEMETTU_ORNEK,
  // A missing model gives undefined to the text helpers field by field, and a missing history
  // becomes an empty list, so an input with neither still loads.
  valuesFrom: ({ gordon, twoStage, history = [], ...input }) => ({
    price: decimalText(input.price),
    dividendPerShare: decimalText(input.dividendPerShare),
    earningsPerShare: decimalText(input.earningsPerShare),
    priorDividendPerShare: decimalText(input.priorDividendPerShare),
    ...listValues(
      'history',
      history.map(({ year, dividend }) => ({ year: String(year), dividend: decimalText(dividend) })),
    ),
    gordonNext: decimalText(gordon?.nextDividend),
    gordonGrowth: pct(gordon?.growth),
    gordonReturn: pct(gordon?.requiredReturn),
    tsCurrent: decimalText(twoStage?.currentDividend),
    tsHighGrowth: pct(twoStage?.highGrowth),
    tsHighYears: countText(twoStage?.highYears),
    tsStableGrowth: pct(twoStage?.stableGrowth),
    tsReturn: pct(twoStage?.requiredReturn),
  }),
  // The names differ between form and input, for example `tsHighYears` and `twoStage.highYears`,
  // so a change to either has to be matched in `valuesFrom`.
  toAnalysis: (read, common) => ({
    kind: 'temettu',
    input: {
      ...common,
      price: read.number('price'),
      dividendPerShare: read.number('dividendPerShare'),
      earningsPerShare: read.number('earningsPerShare'),
      priorDividendPerShare: read.number('priorDividendPerShare'),
      history: readHistory(read),
      gordon: readGordon(read),
      twoStage: readTwoStage(read),
    },
  }),
  Form: DividendForm,
  Details: DividendDetails,
};

export const TemettuPage = () => <ToolPage tool={tool} />;
