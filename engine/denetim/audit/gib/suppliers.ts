/*
 * Grades a company's supplier list by the marks on each supplier and by how much of the purchases
 * they hold, and turns questionnaire answers into flags. The list enters through suppliers, which
 * adds its total and sources, and overSuppliers sends an empty list to one shared low outcome, so
 * the wrapped evaluators can count on at least one row. Next, shareOf picks the suppliers with a
 * given mark and sums their purchases. The VAT refund evaluator for risky suppliers uses suppliers
 * and shareOf directly, without that empty-list step.
 */
import type { AuditScenario } from '#shared/denetim/audit/catalogue/scenario.ts';
import { KURGAN_ANSWER_LABELS, KURGAN_QUESTIONS } from '#shared/denetim/audit/kurgan-questions.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { fromMinor, sumMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { Supplier } from '../input.ts';
import { answerSources } from '../toolkit/answers.ts';
import type { Amount } from '../toolkit/books.ts';
import { given } from '../toolkit/guards.ts';
import {
  type AuditEvalContext,
  type Evaluator,
  type Evaluators,
  flagOutcome,
  graded,
  isOutcome,
  limitOf,
  need,
  notComputable,
  ratioOutcome,
  result,
  type ScenarioOutcome,
} from '../toolkit/outcomes.ts';
import { count, ratioOf, tl } from '../toolkit/values.ts';

const NO_PURCHASES = 'Tedarikçi alışları toplamı sıfır olduğu için oran hesaplanamadı.';

const ONE_ACCOUNT =
  'Muavin satıcıları tek hesapta topladığı için en büyük tedarikçi bilinmiyor; satıcıların ayrı hesaplarda olduğu muavini yükleyin.';

/**
 * Tested against the normalized name, hence the plain letters. The pattern is anchored at both
 * ends: muhtelif saticilar and yurt ici ticari saticilar hesabi match, while a name with any other
 * word in it does not.
 */
const NAMED_AS_ALL =
  /^((yurt ?(ici|disi)|muhtelif|cesitli|diger|ticari|tl) )*(saticilar|tedarikciler)( hesabi)?$/;

/** Some books keep all suppliers, or the small ones, on one account: it is none of them. */
const isOfMany = ({ fromSystem, ledgerKey, name }: Supplier) =>
  fromSystem && (/^\d{3}$/.test(ledgerKey ?? '') || NAMED_AS_ALL.test(normalizeForSearch(name)));

/** Each mark with the answer that speaks against the supplier. */
const MARKS = {
  negativeFinding: { risky: 'evet', asked: 'olumsuz tespit', word: 'olumsuz tespit' },
  newCompany: { risky: 'evet', asked: 'yeni kuruluş', word: 'yeni kuruluş' },
  paidByBank: { risky: 'hayir', asked: 'bankadan ödeme', word: 'banka dışı ödeme' },
  deliveryDocs: { risky: 'hayir', asked: 'teslim belgesi', word: 'teslim belgesi yok' },
} as const;
type Mark = keyof typeof MARKS;
/**
 * Gives the order in which marks appear in the text. It is also the list that decides whether a
 * supplier is wholly unmarked, so a mark added to MARKS must be added here too.
 */
const MARK_ORDER: readonly Mark[] = ['negativeFinding', 'newCompany', 'paidByBank', 'deliveryDocs'];

const purchaseOf = ({ purchaseMinor }: Supplier) => fromMinor(purchaseMinor);
/** Of tens of thousands of suppliers only the sum becomes a decimal. */
const purchasesOf = (rows: readonly Supplier[]) =>
  fromMinor(sumMinor(rows.map(({ purchaseMinor }) => purchaseMinor)));
const supplierRef = (supplier: Supplier) =>
  src('girdi', supplier.id, `Tedarikçi: ${supplier.name}`, { amount: purchaseOf(supplier) });

/**
 * An empty list is still a list and yields a total of zero; only a list that was never saved leads
 * to the request for it.
 */
export function suppliers(ctx: AuditEvalContext) {
  const rows = ctx.input.answers.tedarikci;
  return rows
    ? { rows, value: purchasesOf(rows), sources: answerSources(ctx, 'tedarikci') }
    : need('tedarikci');
}
type SupplierBase = Amount & { rows: readonly Supplier[] };

/** The marked suppliers. A list from the ledger that nobody has marked is not one without risky suppliers. */
export function shareOf(
  { rows, sources }: SupplierBase,
  mark: Mark,
): (Amount & { adet: number }) | ScenarioOutcome {
  // The length test is needed because every is true for an empty array. One row entered by hand,
  // or one row with this mark answered, is enough for the share to be computed.
  if (rows.length && rows.every((row) => row.fromSystem && row[mark] === 'bilinmiyor'))
    return notComputable(
      `Tedarikçi listesi sistemdeki muavinden alındı ama ${MARKS[mark].asked} bilgisi kayıtlarda yok; tedarikçi listesinde ilgili işareti girin.`,
      'tedarikci',
    );
  // The risky answer differs by mark: yes for a negative finding, no for payment by bank. Unknown
  // equals neither, so those suppliers are left out of the share.
  const marked = rows.filter((row) => row[mark] === MARKS[mark].risky);
  return {
    value: purchasesOf(marked),
    sources: [...sources, ...marked.map(supplierRef)],
    adet: marked.length,
  };
}

/**
 * Serves all the wrapped scenarios, so it fills in the text values for each of them at once.
 */
function emptySupplierList(
  { sources }: SupplierBase,
  ctx: AuditEvalContext,
  row: AuditScenario,
): ScenarioOutcome {
  // A scenario without threshold codes has no limit to look up and shows a dash instead.
  const limit = row.thresholdCodes.length ? limitOf(ctx, row) : { esik: '—' };
  if (isOutcome(limit)) return limit;
  const vars = {
    tutar: tl(ZERO),
    adet: '0',
    bilinmeyen: '0',
    esik: limit.esik,
    tedarikci: 'liste boş',
    isaretler: 'yok',
  };
  return result(row, 'dusuk', { value: ZERO, sources, note: 'Tedarikçi listesi boş kaydedildi.' }, vars);
}

/**
 * Picks the function for the list at hand and calls it with the same arguments; an outcome from
 * suppliers ends things earlier, inside given.
 */
const overSuppliers = (
  evaluate: (base: SupplierBase, ctx: AuditEvalContext, row: AuditScenario) => ScenarioOutcome,
) => given(suppliers, (base, ctx, row) => (base.rows.length ? evaluate : emptySupplierList)(base, ctx, row));

/**
 * Divides the purchases from suppliers with the mark by those from the whole list. NO_PURCHASES is
 * the message for a total of zero.
 */
const supplierRatio = (mark: Mark) =>
  overSuppliers((base, ctx, row) => {
    const part = shareOf(base, mark);
    return isOutcome(part)
      ? part
      : ratioOutcome(ctx, row, part, base, { tutar: tl(part), adet: count(part.adet) }, NO_PURCHASES);
  });

/**
 * Makes one evaluator per questionnaire entry, bound to its code and to the answer that counts as
 * risky, which may be a yes for one question and a no for another.
 */
const questionScenario =
  ({ code, risky }: (typeof KURGAN_QUESTIONS)[number]): Evaluator =>
  (ctx, row) => {
    const answer = ctx.input.answers.kurgan?.answers[code];
    if (!answer) return need('kurgan_anket');
    if (answer === 'bilinmiyor')
      return notComputable('Soru “Bilinmiyor” olarak işaretlenmiş.', 'kurgan_anket');
    const yanit = KURGAN_ANSWER_LABELS[answer];
    return flagOutcome(row, answer === risky, answerSources(ctx, 'kurgan_anket'), yanit, { yanit });
  };

/**
 * The questionnaire keys are generated as KRG_ plus the question's code. They are spread first, so
 * a key written out below would win over a generated one of the same name.
 */
export const SUPPLIER_EVALUATORS: Evaluators = {
  ...Object.fromEntries(
    KURGAN_QUESTIONS.map((question) => [`KRG_${question.code}`, questionScenario(question)]),
  ),
  KRG_TED_NAKIT: supplierRatio('paidByBank'),
  KRG_TED_BELGESIZ: supplierRatio('deliveryDocs'),
  KRG_TED_YENI: supplierRatio('newCompany'),

  KRG_TED_OLUMSUZ: overSuppliers((base, _ctx, row) => {
    const part = shareOf(base, 'negativeFinding');
    if (isOutcome(part)) return part;
    if (base.value.lte(0)) return notComputable(NO_PURCHASES);
    const unknown = base.rows.filter(({ negativeFinding }) => negativeFinding === 'bilinmiyor');
    // The level depends on the number of marked suppliers and not on their share: one is enough.
    // The ratio is only reported, and the count of unknown marks goes into the text.
    return result(
      row,
      graded(part.adet > 0, false),
      { ...part, value: ratioOf(part.value, base.value) },
      { adet: count(part.adet), tutar: tl(part), bilinmeyen: count(unknown.length) },
    );
  }),

  KRG_TED_YOGUNLUK: overSuppliers((base, ctx, row) => {
    const limit = limitOf(ctx, row);
    if (isOutcome(limit)) return limit;
    if (base.value.lte(0)) return notComputable(NO_PURCHASES);
    // Collective accounts are left out of the search for the largest supplier but stay in the
    // total. If 600 of 1,000 sits on such an account and the largest named supplier has 300, the
    // ratio is 300 to 1,000 and not 300 to 400.
    const [first, ...others] = base.rows.filter((each) => !isOfMany(each));
    if (!first) return notComputable(ONE_ACCOUNT, 'tedarikci');
    // The strict comparison keeps the earlier row when two suppliers have equal purchases.
    const largest = others.reduce(
      (most, each) => (each.purchaseMinor > most.purchaseMinor ? each : most),
      first,
    );
    const value = ratioOf(purchaseOf(largest), base.value);
    const marks = MARK_ORDER.filter((mark) => largest[mark] === MARKS[mark].risky).map(
      (mark) => MARKS[mark].word,
    );
    // Separates a ledger supplier that nobody has marked from one whose marks speak for it; the
    // text names the two cases differently.
    const unknown = largest.fromSystem && MARK_ORDER.every((mark) => largest[mark] === 'bilinmiyor');
    const reached = value.gte(limit.value);
    const vars = {
      tedarikci: largest.name,
      esik: limit.esik,
      isaretler: marks.join(', ') || (unknown ? 'bilinmiyor (sistemde yok)' : 'yok'),
    };
    // Reaching the limit alone gives the lower of the two raised grades, and a risky mark on the
    // same supplier lifts it to the higher one. Marks below the limit do not raise the level.
    return result(
      row,
      graded(reached && marks.length > 0, reached),
      { value, sources: [supplierRef(largest)] },
      vars,
    );
  }),

  IZ_SAHTE_BELGE: overSuppliers((base, ctx, row) => {
    const limit = limitOf(ctx, row);
    if (isOutcome(limit)) return limit;
    const part = shareOf(base, 'negativeFinding');
    if (isOutcome(part)) return part;
    if (base.value.lte(0)) return notComputable(NO_PURCHASES);
    const value = ratioOf(part.value, base.value);
    // Any positive amount from marked suppliers is enough for the lower raised grade; the higher
    // one needs a share strictly above the limit.
    return result(
      row,
      graded(value.gt(limit.value), part.value.gt(0)),
      { ...part, value },
      { tutar: tl(part), esik: limit.esik },
    );
  }),
};
