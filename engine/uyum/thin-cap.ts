import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { mizanRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { creditNetOf, isUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { ThinCapitalisation } from '#shared/belge/taninma/beyanname/meta.ts';
import { Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { defined } from '#shared/money/defined.ts';
import { figure } from '#shared/money/figure.ts';
import { formatRatio, formatTRY } from '#shared/text/display.ts';
import type { ComplianceStatus } from '#shared/uyum/compliance/status.ts';
import type {
  ExpenseEffect,
  RelatedPartyRelation,
  ThinCapOutcome,
} from '#shared/uyum/compliance/thin-cap.ts';
import { chooseEquity } from '#shared/vergi/uyum/equity-basis.ts';

const PARTNER_DEBT_ACCOUNTS = ['331', '431'];
const RELATED_BANK_SHARE = defined('0.5', 'KVK md. 12/2', '2006-01-01');
const MAIN_CODE_LENGTH = 3;

export interface RelatedPartyMark {
  accountCode: string;
  label: string;
  relation: RelatedPartyRelation;
  expenseEffect: ExpenseEffect;
}

/** The thin-capitalisation table of the corporate tax return. */
interface Declared {
  equity: Decimal | null;
  maxDebt: Decimal | null;
  interest: Decimal | null;
  fxLoss: Decimal | null;
}

export const declaredThinCap = (table: ThinCapitalisation | null | undefined): Declared | null =>
  table
    ? {
        equity: table.ozSermaye,
        maxDebt: table.ortakBorcEnYuksek,
        interest: table.faizGideri,
        fxLoss: table.kurFarkiGideri,
      }
    : null;

export interface ThinCapInput {
  coefficient: Decimal;
  lines: readonly ParsedMizanLine[];
  periodEndEquity: Decimal;
  openingLines?: readonly ParsedMizanLine[] | null;
  declared?: Declared | null;
  marks?: readonly RelatedPartyMark[] | undefined;
}

const DEEMED_DIVIDEND =
  'Kur farkı dışındaki faiz ve benzeri tutarlar dönemin son günü dağıtılmış kâr payı sayılır (KVK md. 12/7); bu kâr payından vergi kesintisi yapılması gerekebilir.';

const OUTCOMES: Readonly<
  Record<
    Exclude<ThinCapOutcome, 'HESAPLANAMADI'>,
    { status: ComplianceStatus; outcomeLabel: string; action: string }
  >
> = {
  BORC_YOK: {
    status: 'UYGUN',
    outcomeLabel: 'İlişkili borç yok',
    action:
      'Ortak veya ilişkili kişi borcu başka hesaplarda izleniyorsa o hesapları ilişkili taraf olarak işaretleyin.',
  },
  KAPSAM_DISI: {
    status: 'UYGUN',
    outcomeLabel: 'Sınırın altında',
    action:
      'Sınır hesap döneminin her günü için geçerlidir; dönem içindeki en yüksek bakiyeyi muavinden kontrol edin.',
  },
  KAPSAMDA_GIDER_ETKISI_YOK: {
    status: 'DIKKAT',
    outcomeLabel: 'Sınır aşıldı, gider etkisi yok',
    action:
      'Aşan kısım için faiz ve kur farkı gideri yazılmadığını belgeleyin; borcu sermayeye eklemeyi değerlendirin.',
  },
  KAPSAMDA_GIDER_ETKISI: {
    status: 'RISKLI',
    outcomeLabel: 'Sınır aşıldı, gider etkisi var',
    action: `Aşan kısma isabet eden faiz ve kur farkı giderlerini KKEG olarak dikkate alın (KVK md. 11/1-b). ${DEEMED_DIVIDEND}`,
  },
  KAPSAMDA_ETKI_BILINMIYOR: {
    status: 'RISKLI',
    outcomeLabel: 'Sınır aşıldı, gider etkisi bilinmiyor',
    action: `Bu borçlar için faiz veya kur farkı gideri yazılıp yazılmadığını belirleyin ve ilişkili taraf işaretlemesine girin. ${DEEMED_DIVIDEND}`,
  },
};

const OUTCOME_OF_EFFECT = {
  var: 'KAPSAMDA_GIDER_ETKISI',
  yok: 'KAPSAMDA_GIDER_ETKISI_YOK',
  bilinmiyor: 'KAPSAMDA_ETKI_BILINMIYOR',
} as const;

/** A mark covers its sub-accounts: "320.1" covers "320.1.7", but not "320.10". */
const covers = ({ accountCode }: RelatedPartyMark, code: string) =>
  code.startsWith(accountCode) &&
  (/^\d+$/.test(code) ||
    accountCode.length <= MAIN_CODE_LENGTH ||
    !/[\p{L}\d]/u.test(code.charAt(accountCode.length)));

/** Each line once; the narrowest mark tells what it is. */
function componentsOf(lines: readonly ParsedMizanLine[], marks: readonly RelatedPartyMark[]) {
  const narrowestFirst = marks.toSorted((a, b) => b.accountCode.length - a.accountCode.length);
  return lines.flatMap((line) => {
    const code = line.accountCode.trim();
    const mark = narrowestFirst.find((candidate) => covers(candidate, code));
    const ofPartner = isUnder(code, PARTNER_DEBT_ACCOUNTS);
    if (!mark && !ofPartner) return [];
    const balance = creditNetOf(line);
    if (!balance.greaterThan(0)) return [];
    const { label = line.accountName, relation = 'ortak', expenseEffect = 'bilinmiyor' } = mark ?? {};
    const counted =
      relation === 'iliskili_banka' ? toMoney(balance.times(RELATED_BANK_SHARE.value)) : balance;
    return {
      code,
      label,
      relation,
      expenseEffect,
      balance,
      counted,
      ofPartner,
      source: mizanRef(line, counted),
    };
  });
}
type Component = ReturnType<typeof componentsOf>[number];

/** What is owed on the accounts that were marked, besides 331 and 431. */
export function markedDebtOf(lines: readonly ParsedMizanLine[], marks: readonly RelatedPartyMark[]) {
  const marked = componentsOf(lines, marks).filter(({ ofPartner }) => !ofPartner);
  return { value: totalOf(marked), sources: marked.map(({ source }) => source) };
}

function effectOf(components: readonly Component[], declared: Declared | null): ExpenseEffect {
  const expensed = [declared?.interest, declared?.fxLoss].some((amount) => amount?.greaterThan(0));
  if (expensed || components.some(({ expenseEffect }) => expenseEffect === 'var')) return 'var';
  return components.length && components.every(({ expenseEffect }) => expenseEffect === 'yok')
    ? 'yok'
    : 'bilinmiyor';
}

const totalOf = (components: readonly Component[]) => sumOf(components, ({ counted }) => counted);
const figureOf = (components: readonly Component[], value = totalOf(components)) =>
  figure(
    value,
    components.map(({ source }) => source),
    { unit: 'para' },
  );

/** Thin capitalisation, KVK md. 12: debt to partners and those related to them against a multiple of equity. */
export function ortuluSermayeDegerlendir(input: ThinCapInput) {
  const { coefficient, periodEndEquity, declared = null } = input;
  const equity = chooseEquity(input);
  const components = componentsOf(input.lines, input.marks ?? []);
  const partners = components.filter(({ ofPartner }) => ofPartner);
  const marked = components.filter(({ ofPartner }) => !ofPartner);
  // The law looks at any day of the period; only the return knows the highest balance.
  const debt = Decimal.max(totalOf(components), declared?.maxDebt ?? ZERO);
  const limit = toMoney(Decimal.max(equity.value, ZERO).times(coefficient));
  const excess = Decimal.max(debt.minus(limit), ZERO);
  const expenseEffect = effectOf(components, declared);
  const withinLimit = debt.isZero() ? 'BORC_YOK' : 'KAPSAM_DISI';
  const outcome: keyof typeof OUTCOMES = excess.isZero() ? withinLimit : OUTCOME_OF_EFFECT[expenseEffect];
  const byEquity =
    equity.basis === 'donem_sonu_tahmini'
      ? ({ unit: 'para', status: 'tahmini', note: equity.note } as const)
      : ({ unit: 'para' } as const);
  return {
    ...OUTCOMES[outcome],
    expenseEffect,
    components,
    periodEndEquity,
    amounts: { debt, limit, excess, equity: equity.value },
    outcome,
    equityBasis: equity.basis,
    equity: figure(equity.value, equity.sources, byEquity),
    limit: figure(limit, [], byEquity),
    partnerDebt: figureOf(partners),
    markedDebt: figureOf(marked),
    relatedDebt: figureOf(components, debt),
    excess: figure(excess, [], byEquity),
    resultText: resultTextOf(debt, limit, excess, Boolean(input.marks?.length)),
    detailLines: [
      equity.note,
      equity.value.greaterThan(0)
        ? `Sınır = özkaynak ${formatTRY(equity.value)} × ${formatRatio(coefficient)} = ${formatTRY(limit)}`
        : `Özkaynak ${formatTRY(equity.value)} pozitif olmadığı için sınır sıfırdır.`,
      `İlişkili borç = ortaklara borçlar (331, 431) ${formatTRY(totalOf(partners))} + işaretli hesaplar ${formatTRY(totalOf(marked))} = ${formatTRY(totalOf(components))}`,
      ...(debt.equals(totalOf(components))
        ? []
        : [
            `Beyannamedeki dönem içi en yüksek borç (${formatTRY(debt)}) daha büyük olduğu için o esas alındı.`,
          ]),
      `Aşan kısım = ${formatTRY(excess)}`,
    ],
  };
}

function resultTextOf(debt: Decimal, limit: Decimal, excess: Decimal, marked: boolean): string {
  if (debt.isZero())
    return marked ? 'Ortaklara ve işaretli ilişkili kişilere borç görünmüyor.' : 'Ortaklara borç görünmüyor.';
  const compared = `İlişkili borç ${formatTRY(debt)}, örtülü sermaye sınırı ${formatTRY(limit)}`;
  return excess.isZero()
    ? `${compared}: sınır aşılmıyor.`
    : `${compared}: aşan ${formatTRY(excess)} örtülü sermaye sayılır.`;
}
