// The record of a rule, and the toolkit with which every rule is written.

import { tekduzenAccount } from '#shared/analiz/tablolar/chart/accounts.ts';
import { sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { HESAPRISK_GENEL_ESIK, type RiskSeverity } from '#shared/denetim/hesap-risk/scoring.ts';
import { type Decimal, ONE, toRatio } from '#shared/money/decimal.ts';
import { formatTRY } from '#shared/text/display.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { TaxRiskCode } from '#shared/uyum/applicability/rows/trial-balance-risks.ts';
import { TAX_RISK_GUIDANCE } from '#shared/uyum/tax-risk/guidance.ts';
import type { ScanContext, ScanLine } from './context.ts';

/**
 * One account that a rule has flagged. The values in evidence are already formatted as display
 * text, so whoever needs the numbers must take them from the scan lines and not from here.
 */
export interface RuleHit {
  /**
   * The code of the account, copied from the scan line by hit(); the rule's own code is not stored
   * in the hit.
   */
  code: string;
  severity: RiskSeverity;
  diagnosis: string;
  suggestions: readonly string[];
  evidence: Readonly<Record<string, string>>;
  /** The other accounts that support it. The hits of a rule share one list, which may be thousands long. */
  evidenceCodes: readonly string[];
}

/**
 * An account the rule had in scope but could not judge, with the reason. It lets a rule report the
 * accounts it could judge and still name the others.
 */
export interface MissingItem {
  code: string;
  reason: string;
}

/**
 * Hits are an Iterable because hitsOf returns a generator, which can be walked only once: counting
 * the hits first would leave nothing to read afterwards. The two other statuses carry a reason and
 * no hits, so status must be checked before hits is touched.
 */
export type RuleOutcome =
  | { status: 'uygulandi'; hits: Iterable<RuleHit>; missing: readonly MissingItem[] }
  | { status: 'hesaplanamadi' | 'kapsam_disi'; reason: string };

export interface HesapRiskRule {
  code: string;
  name: string;
  severity: RiskSeverity;
  appliesTo: string;
  description: string;
  basis: string;
  thresholdText: string;
  thresholdSource: string;
  /**
   * Goes together with thresholdSource; spread GENERAL or structural() into a rule so that the two
   * cannot disagree.
   */
  generalThreshold: boolean;
  /** One ratio of the whole company or of a main account, for which all of its accounts are hit together. */
  measures?: 'sirket' | 'ana_hesap';
  /** It reads what has moved, not what is left. */
  ofTurnovers?: true;
  treatment: readonly { text: string; role: string }[];
  documents: readonly string[];
  related: readonly { route: string; title: string; ratioCode?: string; indicator?: string }[];
  /**
   * Decides on one line alone, with nothing of the context but sisterAccounts, so totals and
   * parameters have to wait for evaluate.
   */
  scope(line: ScanLine, context: Pick<ScanContext, 'sisterAccounts'>): boolean;
  /**
   * The rules read lines as the accounts their own scope accepted, and turn to context.lines when
   * the measure needs accounts beyond it, such as a denominator.
   */
  evaluate(context: ScanContext, lines: readonly ScanLine[]): RuleOutcome;
}

export const THP_BASIS = '1 Sıra No.lu Muhasebe Sistemi Uygulama Genel Tebliği, Tekdüzen Hesap Planı';
export const MISSING_EXPENSE =
  'Mizanda gider hesapları (6 ve 7 sınıfı) açık değil; dönem gider toplamı hesaplanamadı. Kapanış öncesi mizan yükleyin.';
export const PARAMETER_SCREEN = 'Mevzuat > Hesaplayıcılar > Parametreler';

export const GENERAL = { thresholdSource: HESAPRISK_GENEL_ESIK, generalThreshold: true } as const;
export const GENERAL_IN_TEXT = HESAPRISK_GENEL_ESIK.toLocaleLowerCase('tr');
export const structural = (source: string) => ({
  thresholdSource: `Tekdüzen Hesap Planı ${source} (yapısal kural)`,
  generalThreshold: false,
});

export const LINKS = {
  balanceSheet: { route: '/analiz/mali-tablolar', title: 'Bilanço' },
  income: { route: '/analiz/mali-tablolar?sekme=gelir', title: 'Gelir Tablosu' },
  compliance: { route: '/uyum/uyum-testleri', title: 'Uyum Testleri' },
  declaration: { route: '/uyum/beyanname-analizi', title: 'Beyanname Analizi' },
  journal: { route: '/analiz/yevmiye-kasa', title: 'Yevmiye ve Kasa Analizi' },
  taxRisk: (indicator: TaxRiskCode) => ({
    route: '/uyum/denetim-riski?sekme=gostergeler',
    title: 'Vergi İnceleme Riski',
    indicator,
  }),
  ratio: (ratioCode: string) => ({ route: '/analiz/oranlar', title: 'Oranlar ve Yorumlar', ratioCode }),
};

const ROLES = {
  muhasebe: 'Muhasebe',
  musavir: 'Mali müşavir',
  yonetim: 'Yönetim',
  finans: 'Finans',
  ik: 'İnsan kaynakları',
  hukuk: 'Hukuk',
} as const;

/**
 * Takes the key of a role and stores its display name, so a mistyped role fails at compile time.
 */
export const step = (text: string, role: keyof typeof ROLES) => ({ text, role: ROLES[role] });

/** What the tax inspection risk advises for the same matter. */
export function guidanceOf(indicator: TaxRiskCode, role: keyof typeof ROLES) {
  // An indicator without guidance, or guidance without steps or documents, gives empty lists and
  // no error. One role is put on all the steps.
  const { steps = [], documents = [] } = TAX_RISK_GUIDANCE[indicator] ?? {};
  return { treatment: steps.map((text) => step(text, role)), documents };
}

/** One lira: what rounding leaves behind is no balance. */
export const TOLERANCE = ONE;
const CREDIT_TOLERANCE = TOLERANCE.neg();

/**
 * Strictly above one lira: a net of 1.00 is no debit, 1.01 is. Debit balances are positive and
 * credit balances negative throughout.
 */
export const isDebit = ({ net }: ScanLine): boolean => net.gt(TOLERANCE);
export const isCredit = ({ net }: ScanLine): boolean => net.lt(CREDIT_TOLERANCE);
export const hasBalance = (line: ScanLine): boolean => isDebit(line) || isCredit(line);
export const sumNet = (lines: readonly ScanLine[]): Decimal => sumOf(lines, ({ net }) => net);
export const sumDebit = (lines: readonly ScanLine[]): Decimal => sumNet(lines.filter(isDebit));
/**
 * Adds up the credit balances and gives them as a positive amount. Debit lines are left out and
 * not set off: nets of -500, -0.40 and 200 give 500, not 300.
 */
export const sumCredit = (lines: readonly ScanLine[]): Decimal => sumNet(lines.filter(isCredit)).abs();

/**
 * A line without a main account belongs to no list.
 */
export const isOf = ({ mainCode }: ScanLine, mainCodes: readonly string[]): boolean =>
  mainCode !== null && mainCodes.includes(mainCode);
/**
 * Makes a scope test from main account codes. It compares with zero and not with TOLERANCE, so a
 * balance of 0.50 passes here while isDebit rejects it; rules that report single balances filter
 * once more with isCredit or hasBalance.
 */
export const debitOf =
  (...mainCodes: string[]) =>
  (line: ScanLine) =>
    isOf(line, mainCodes) && line.net.gt(0);
export const creditOf =
  (...mainCodes: string[]) =>
  (line: ScanLine) =>
    isOf(line, mainCodes) && line.net.lt(0);
export const linesOf = ({ lines }: ScanContext, mainCodes: readonly string[]): ScanLine[] =>
  lines.filter((line) => isOf(line, mainCodes));
export const codesOf = (lines: readonly ScanLine[]): string[] => lines.map(({ code }) => code);
/**
 * An account that the chart does not know counts as no contra account.
 */
export const isContra = ({ mainCode }: ScanLine): boolean =>
  tekduzenAccount(mainCode ?? '')?.deduction ?? false;
/**
 * The name is folded before the test, so the words must be written in folded form, as in maas for
 * maaş. Don't give the pattern the g flag: test() would then start from where the last match ended
 * and skip names.
 */
export const isNamed = ({ name }: ScanLine, words: RegExp): boolean => words.test(normalizeForSearch(name));

export const label = ({ code, name }: ScanLine): string => `${code} ${name}`.trim();
/**
 * A net of exactly zero reads as a debit.
 */
export const sideText = (net: Decimal): string => (net.lt(0) ? 'alacak' : 'borç');
export const balanceOf = ({ net }: ScanLine): string => formatTRY(net.abs());
/** "120 Alıcılar ₺1.000,00 borç bakiye veriyor" */
export const stands = (line: ScanLine): string =>
  `${label(line)} ${balanceOf(line)} ${sideText(line.net)} bakiye veriyor`;

/** Rounded as it is compared with a threshold. */
export const ratioOf = (amount: Decimal, base: Decimal): Decimal => toRatio(amount.div(base));

/**
 * Puts the account's label into the evidence first, so a rule that passes its own hesap key
 * replaces it. Pass the same evidenceCodes array to all hits of a rule; building it per hit would
 * copy a long list for each account.
 */
export const hit = (
  line: ScanLine,
  severity: RiskSeverity,
  diagnosis: string,
  evidence: RuleHit['evidence'],
  { suggestions = [], evidenceCodes = [] }: Partial<Pick<RuleHit, 'suggestions' | 'evidenceCodes'>> = {},
): RuleHit => ({
  code: line.code,
  severity,
  diagnosis,
  suggestions,
  evidenceCodes,
  evidence: { hesap: label(line), ...evidence },
});

/** A rule may hit tens of thousands of accounts: the scan takes their hits one by one, and only once. */
export function* hitsOf(
  lines: Iterable<ScanLine>,
  judge: (line: ScanLine) => RuleHit | false,
): Generator<RuleHit> {
  // Nothing is judged until the hits are read, and then one line at a time, so judge must not rely
  // on state that changes after evaluate returns.
  for (const line of lines) {
    const found = judge(line);
    if (found) yield found;
  }
}

/**
 * Without arguments it means that the rule was measured and found nothing, which is a different
 * answer from notComputable.
 */
export const applied = (hits: Iterable<RuleHit> = [], missing: readonly MissingItem[] = []): RuleOutcome => ({
  status: 'uygulandi',
  hits,
  missing,
});
export const notComputable = (reason: string): RuleOutcome => ({ status: 'hesaplanamadi', reason });
export const outOfScope = (reason: string): RuleOutcome => ({ status: 'kapsam_disi', reason });
