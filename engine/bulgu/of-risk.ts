/*
 * Turns two kinds of risk results into findings: hits of the account risk scan, and findings of
 * the risk chain. For the scan, keyOf decides which hits belong together: a rule that measures a
 * single account gives a finding per hit, while one that measures a main account or the company
 * gathers its accounts under a shared key. Rules that couldn't be judged are reported with keys
 * built the same way, so they can be matched with findings. Chain findings are split by origin
 * into three judgements.
 */
import type { BulguOnemi } from '#shared/bulgu/labels.ts';
import type { HesapRiskScan } from '#shared/contracts/denetim/hesap-risk.ts';
import type { RiskChainView } from '#shared/contracts/denetim/risk-zinciri.ts';
import type { ChainOrigin } from '#shared/denetim/risk-zinciri/labels.ts';
import { D } from '#shared/money/decimal.ts';
import { defined } from '#shared/money/defined.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { formatInteger, readDecimal } from '#shared/text/display.ts';
import {
  type FindingItem,
  type Judgement,
  kaynakliSayi,
  onemOf,
  type SeverityMap,
  satirlar,
} from './item.ts';

/**
 * The scan writes its levels in capitals and the chain in small letters, hence two maps.
 */
const ONEM_HESAP_RISK: SeverityMap = { KRITIK: 'kritik', YUKSEK: 'yuksek', ORTA: 'orta' };
const ONEM_RISK_ZINCIRI: SeverityMap = { kritik: 'kritik', yuksek: 'yuksek', orta: 'orta' };

type Account = HesapRiskScan['accounts'][number];
type Rule = HesapRiskScan['catalog'][number];

/** One for each account and hit, or for each ratio of the whole company; none where nothing was scanned. */
export function hesapRiskBulgulari({
  summary,
  accounts,
  catalog,
}: HesapRiskScan): Judgement<Iterable<FindingItem>> | null {
  if (!summary) return null;
  const rules = new Map(catalog.map((rule) => [rule.code, rule]));
  // The items are a generator and can be gone through once; the unjudged keys are worked out at
  // once.
  return { items: itemsOf(accounts, rules), unjudged: [...unjudgedOf(accounts, rules)] };
}

const COMPANY = 'sirket';
/**
 * The bar belongs to the test, as it is what keyOf puts between the measured part and the rule
 * code.
 */
export const isOfWholeCompany = (key: string): boolean => key.startsWith(`${COMPANY}|`);

/** One for a ratio of the whole company or of a main account, else one for each account. */
function keyOf({ code, mainCode }: Account, ruleCode: string, rule: Rule | undefined): string {
  // A rule that isn't in the catalog counts as one for a single account. For account 120.5 of main
  // account 120, the key begins with "120.5", "120" or "sirket", depending on what the rule
  // measures.
  const measured = { sirket: COMPANY, ana_hesap: mainCode, hesap: code }[rule?.measures ?? 'hesap'];
  return `${measured}|${ruleCode}`;
}

/**
 * Many accounts can miss the same company-wide rule; the Set keeps its key once.
 */
function unjudgedOf(accounts: readonly Account[], rules: ReadonlyMap<string, Rule>): Set<string> {
  const keys = new Set<string>();
  for (const account of accounts)
    for (const ruleCode of account.missingRules) keys.add(keyOf(account, ruleCode, rules.get(ruleCode)));
  return keys;
}

const REVERSE_BALANCES = ['TERS_BAKIYE', 'BANKA_ALACAK_BAKIYESI'];
/** A few lira on the wrong side of an account are tidied up, not investigated. */
const SMALL_SHARE = defined(
  D('0.001'),
  'Programın kendi genel dikkat eşiği: aktif toplamının binde biri.',
  '2026-01-01',
);

function severityOf({ exposureShare }: Account, hit: Account['hits'][number]): BulguOnemi {
  // Three conditions must hold: the rule is about a reverse balance, the hit isn't KRITIK, and the
  // share can be read and is below the limit. A share that can't be read leaves the severity as it
  // was.
  const isSmall =
    REVERSE_BALANCES.includes(hit.code) &&
    hit.severity !== 'KRITIK' &&
    readDecimal(exposureShare)?.lt(SMALL_SHARE.value);
  return isSmall ? 'dusuk' : (onemOf(ONEM_HESAP_RISK, hit.severity) ?? 'dusuk');
}

const labelOf = ({ code, name }: Account) => `${code} ${name}`.trim();

const balanceOf = (account: Account, label = labelOf(account)) =>
  kaynakliSayi(label, fromMinor(account.balanceMinor), 'para', {
    table: 'trial_balance_lines',
    id: account.code,
    label: labelOf(account),
  });

/**
 * Without a rule, or with a rule that has no treatment, the action falls back to a general hint; a
 * missing basis stays null.
 */
const textsOf = (rule: Rule | undefined) => ({
  description: rule?.description ?? '',
  action: rule?.treatment[0]?.text ?? 'Hesabı ve dayanak belgeleri Hesap Risk Taraması ekranında inceleyin.',
  basis: rule?.basis ?? null,
});

/**
 * Findings of single accounts are yielded while the accounts are read. Grouped ones must wait
 * until the loop ends, since any later account may still join them.
 */
function* itemsOf(accounts: readonly Account[], rules: ReadonlyMap<string, Rule>): Generator<FindingItem> {
  const together = new Map<string, { rule: Rule; accounts: Account[]; severity: BulguOnemi }>();
  for (const account of accounts)
    for (const hit of account.hits) {
      const rule = rules.get(hit.code);
      const severity = severityOf(account, hit);
      const anahtar = keyOf(account, hit.code, rule);
      if (rule && rule.measures !== 'hesap') {
        // The group keeps the severity of the first account that hit the rule; later accounts add
        // themselves but don't change it.
        const known = together.get(anahtar);
        if (known) known.accounts.push(account);
        else together.set(anahtar, { rule, accounts: [account], severity });
        continue;
      }
      yield {
        anahtar,
        severity,
        title: `${labelOf(account)}: ${hit.name}`,
        ...textsOf(rule),
        // Costs were carried on at the end of the year: their account closed at nothing.
        figures: account.balanceMinor ? [balanceOf(account, 'Hesap bakiyesi')] : [],
        sourceRef: `trial_balance_lines:${account.code}`,
      };
    }
  // A Map keeps insertion order, so groups come out in the order of their first hit.
  for (const [anahtar, found] of together) yield togetherItem(anahtar, found);
}

const LARGEST_ACCOUNTS = 5;

function togetherItem(
  anahtar: string,
  { rule, accounts, severity }: { rule: Rule; accounts: readonly Account[]; severity: BulguOnemi },
): FindingItem {
  // toSorted works on a copy, so the group's own list stays in scan order.
  const largest = accounts.toSorted((a, b) => b.balanceMinor - a.balanceMinor).slice(0, LARGEST_ACCOUNTS);
  const [first] = largest;
  // Sums over all accounts of the group, not just the largest ones shown, and stays in minor units
  // until fromMinor converts the result.
  const total = accounts.reduce((sum, { balanceMinor }) => sum + balanceMinor, 0);
  const record = { table: 'trial_balance_lines', id: first?.code ?? '', label: rule.appliesTo };
  return {
    anahtar,
    severity,
    title:
      first && accounts.length === 1
        ? `${labelOf(first)}: ${rule.name}`
        : `${rule.name}: ${formatInteger(accounts.length)} hesap`,
    ...textsOf(rule),
    figures: [
      kaynakliSayi('Toplam bakiye', fromMinor(total), 'para', record),
      kaynakliSayi('Hesap sayısı', accounts.length, 'adet', record),
      ...largest.map((account) => balanceOf(account)),
    ],
    sourceRef: first ? `trial_balance_lines:${first.code}` : null,
  };
}

/** The weak ratios of the chain are findings of the run already. */
export function riskZinciriBulgulari({ findings, untold }: RiskChainView) {
  const chainKey = (id: string) => `zincir:${id}`;
  // Each writer looks for its own keys.
  const unjudged = untold.map(chainKey);
  // A level that the map doesn't rate becomes 'dusuk', so no chain finding is dropped for its
  // level. The figure is left out when the finding has no value.
  const from = (wanted: ChainOrigin): Judgement => ({
    unjudged,
    items: findings
      .filter(({ origin }) => origin === wanted)
      .map(({ id, level, title, calculation, reason, check, sourceDoc, item, value }) => ({
        anahtar: chainKey(id),
        severity: onemOf(ONEM_RISK_ZINCIRI, level) ?? 'dusuk',
        title,
        description: satirlar(calculation, reason),
        action: check,
        basis: sourceDoc,
        figures: value ? [{ label: item, figure: value }] : [],
        sourceRef: `risk_zinciri:${id}`,
      })),
  });
  // Findings with an origin other than these three go into none of the judgements, so a new origin
  // needs its own entry here.
  return { belgeMutabakati: from('mutabakat'), riskKurali: from('kullanici'), nakitKalitesi: from('nakit') };
}
