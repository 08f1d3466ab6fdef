/*
 * Defines the multiples tool: its form, the conversion between form texts and the analysis input,
 * and the view of its result. A saved or sample input becomes texts through `valuesFrom`, the user
 * edits them, and `toAnalysis` reads them back, leaving messages in the reader's errors. The two
 * directions must agree on field names, and both build on the same name lists for the plain
 * numbers. Peers are a list whose cells are named by row, and blank peer rows are dropped on
 * reading.
 */
import { YATIRIM_CARPAN_ORNEK } from '#shared/karar/yatirim/analysis/samples.ts';
import { PEER_MULTIPLE_LABELS, PEER_MULTIPLES } from '#shared/karar/yatirim/kinds.ts';
import { YATIRIM_MAX_PEERS } from '#shared/karar/yatirim/settings.ts';
import type { DetailsProps, ToolDefinition, ToolForm } from '../frame/definition.ts';
import { CURRENCY, FieldGroup, type FieldSpec, RowList } from '../frame/fields.tsx';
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
import { ResultTables } from '../views/result-table.tsx';
import { RangeChart } from '../views/span-charts.tsx';
import { SavedCaseField } from './saved-case-field.tsx';

/**
 * These fields have the same name in the form and in the input, so one list serves both
 * directions. Money fields are not here, since their input names end in `Minor`.
 */
const SHARE_NUMBERS = [
  'price',
  'earningsPerShare',
  'bookValuePerShare',
  'salesPerShare',
  'dividendPerShare',
  'shares',
] as const;

/**
 * Each name gets a key even when the record lacks it; its text is then '', which clears what the
 * form held before.
 */
const numberValues = <Name extends string>(
  names: readonly Name[],
  record: Partial<Record<Name, string | null>>,
): Values => Object.fromEntries(names.map((name) => [name, decimalText(record[name])]));

/**
 * The prefix is used only to find the field. With 'peers.0.' the text comes from 'peers.0.' plus
 * the name, but the result is keyed by the bare name.
 */
const readNumbers = (read: Reader, names: readonly string[], prefix = '') =>
  Object.fromEntries(names.map((name) => [name, read.number(prefix + name)]));

/**
 * Serves both as the columns of the list and as the names readPeer checks, so a new multiple in
 * PEER_MULTIPLES appears in both.
 */
const PEER_CELLS: FieldSpec[] = [
  ['name', 'Ad', 'metin'],
  ['source', 'Kaynak', 'metin'],
  ['date', 'Tarih', 'tarih'],
  ...PEER_MULTIPLES.map((name): FieldSpec => [name, PEER_MULTIPLE_LABELS[name], 'sayi']),
];

/**
 * Gives an empty array for a blank row and a peer otherwise, and the caller's flatMap drops the
 * first and keeps the second. If rows 0 and 2 are filled, the input has two peers, while messages
 * still use the form's row numbers, such as 'peers.2.name'.
 */
function readPeer(read: Reader, row: number) {
  const at = `peers.${row}.`;
  // Has to come before the required texts. Otherwise the blank rows the form starts with would
  // each ask for a name and a source.
  if (!read.any(...PEER_CELLS.map(([name]) => at + name))) return [];
  const source = read.text(`${at}source`) ?? '';
  // A single character counts as no source. The message is written straight to the shared errors
  // under the cell's full name, so that it belongs to this row.
  if (source.length < 2) read.errors[`${at}source`] = 'Verinin kaynağını yazın.';
  const name = read.requiredText(`${at}name`, 'Emsal adını yazın.');
  return { ...readNumbers(read, PEER_MULTIPLES, at), name, source, date: read.text(`${at}date`) };
}

/**
 * Picking no DCF case sets `dcfCaseId` to undefined, which the field shows as ''. The fields are
 * named as `valuesFrom` and `toAnalysis` name them; a name changed only here would never reach the
 * input.
 */
const MultiplesForm = ({ form }: { form: ToolForm }) => (
  <>
    <FieldGroup
      form={form}
      title="Hedef şirket"
      description="Her çarpan bir büyüklüğü değerler; boş bıraktığınızın çarpanı aralığa girmez."
      fields={[
        ['targetName', 'Şirket adı', 'metin'],
        CURRENCY,
        ['sales', 'Satış', 'para'],
        ['ebitda', 'FAVÖK', 'para'],
        ['netIncome', 'Net kâr', 'para'],
        ['bookValue', 'Defter değeri', 'para'],
        ['netDebt', 'Net borç', 'para'],
        ['shares', 'Pay sayısı', 'sayi'],
      ]}
    >
      <SavedCaseField
        kind="dcf"
        label="Karşılaştırılacak DCF dosyası"
        value={form.values.dcfCaseId ?? ''}
        error={form.errors.dcfCaseId}
        onPick={(saved) => form.set({ dcfCaseId: saved?.id })}
      />
    </FieldGroup>
    <RowList
      narrow
      form={form}
      list="peers"
      title="Emsaller"
      noun="emsal"
      most={YATIRIM_MAX_PEERS}
      cells={PEER_CELLS}
    />
    <FieldGroup
      form={form}
      title="Hedefin piyasa verileri"
      description="Şirketin kendi çarpanları ve piyasa değeri için."
      fields={[
        ['price', 'Hisse fiyatı', 'sayi'],
        ['enterpriseValue', 'Firma değeri', 'para'],
        ['earningsPerShare', 'Hisse başına kâr', 'sayi'],
        ['epsGrowth', 'Kâr büyümesi', 'yuzde'],
        ['bookValuePerShare', 'Hisse başına defter değeri', 'sayi'],
        ['salesPerShare', 'Hisse başına satış', 'sayi'],
        ['dividendPerShare', 'Hisse başına temettü', 'sayi'],
      ]}
    />
  </>
);

const MultiplesDetails = ({ result }: DetailsProps<'carpan'>) => (
  <>
    <RangeChart rows={result.summary} currency={result.currency} />
    <ResultTables result={result} />
  </>
);

const tool: ToolDefinition<'carpan'> = {
  kind: 'carpan',
  explain:
    'Benzer şirketlerin piyasada hangi çarpanlarla işlem gördüğüne bakarak hedef şirketin özkaynak değeri için bir aralık verir. Her çarpanda emsallerin medyanı alınır; sıfır ve eksi çarpanlar hesaba katılmaz. Emsal verilerini siz girersiniz ve kaynağını yazarsınız.',
  defaults: listValues('peers', [], 3),
  sample: YATIRIM_CARPAN_ORNEK,
  // `peers` is taken out first because it becomes list cells, not a single text. In each peer,
  // what remains after name, source and date are the multiples. An input without peers still opens
  // with one blank row, whereas a new form starts with three.
  valuesFrom: ({ peers = [], ...input }) => ({
    targetName: input.targetName ?? '',
    ...numberValues(SHARE_NUMBERS, input),
    epsGrowth: pct(input.epsGrowth),
    enterpriseValue: amount(input.enterpriseValueMinor),
    ebitda: amount(input.ebitdaMinor),
    sales: amount(input.salesMinor),
    netIncome: amount(input.netIncomeMinor),
    bookValue: amount(input.bookValueMinor),
    netDebt: amount(input.netDebtMinor),
    dcfCaseId: input.dcfCaseId ?? '',
    ...listValues(
      'peers',
      peers.map(({ name, source, date, ...multiples }) => ({
        name,
        source,
        date: date ?? '',
        ...numberValues(PEER_MULTIPLES, multiples),
      })),
      1,
    ),
  }),
  // `common` is spread after the share numbers, so it wins if a name occurs in both. SIGNED is
  // passed for the figures that may be negative, such as EBITDA, net income, book value and net
  // debt; sales and enterprise value are read without it.
  toAnalysis: (read, common) => ({
    kind: 'carpan',
    input: {
      ...readNumbers(read, SHARE_NUMBERS),
      ...common,
      targetName: read.text('targetName'),
      epsGrowth: read.rate('epsGrowth', SIGNED),
      enterpriseValueMinor: read.money('enterpriseValue'),
      ebitdaMinor: read.money('ebitda', SIGNED),
      salesMinor: read.money('sales'),
      netIncomeMinor: read.money('netIncome', SIGNED),
      bookValueMinor: read.money('bookValue', SIGNED),
      netDebtMinor: read.money('netDebt', SIGNED),
      dcfCaseId: read.text('dcfCaseId'),
      peers: rowsOf(read.values, 'peers').flatMap((row) => readPeer(read, row)),
    },
  }),
  // Maps incoming figure names to form names where they differ: netProfit fills `netIncome` and
  // equity fills `bookValue`.
  targets: () => ({
    netSales: { field: 'sales' },
    ebitda: { field: 'ebitda' },
    netProfit: { field: 'netIncome' },
    equity: { field: 'bookValue' },
    netDebt: { field: 'netDebt' },
  }),
  Form: MultiplesForm,
  Details: MultiplesDetails,
};

export const CarpanPage = () => <ToolPage tool={tool} />;
