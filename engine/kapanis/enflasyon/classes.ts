/*
 * Classifies the balance sheet lines of a trial balance and totals them by class. classifyLines
 * picks a rule for each line with a balance, classified turns line and rule into a signed amount
 * with its verification state, and groupsOf sums the results into a fixed set of groups. Sources
 * are carried from line to group, so a total can be traced back to its accounts.
 */
import { extractMainAccountCode } from '#shared/analiz/accounts/account-code.ts';
import { buildBalanceSheet } from '#shared/analiz/tablolar/balance/build.ts';
import { tekduzenAccount } from '#shared/analiz/tablolar/chart/accounts.ts';
import { hasBalance } from '#shared/analiz/tablolar/lines/group-sum.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { mizanRef } from '#shared/analiz/tablolar/lines/source-refs.ts';
import { creditNetOf, debitNetOf, isUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import {
  type ClassVerification,
  MONETARY_CLASS_LABELS,
  type MonetaryClass,
} from '#shared/kapanis/inflation-effect.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import { type Figure, figure } from '#shared/money/figure.ts';
import {
  CARRIED_RESULT_RULE,
  type ClassRule,
  MONETARY_CLASS_RULES,
  UNKNOWN_ACCOUNT_DOUBT,
} from './class-rules.ts';

type Side = 'aktif' | 'pasif';

export interface ClassifiedLine {
  code: string;
  name: string;
  side: Side;
  monetaryClass: MonetaryClass;
  classLabel: string;
  ruleLabel: string;
  verification: ClassVerification;
  note: string | null;
  /** Negative when it stands against its side. */
  balance: Figure & { value: Decimal };
}

export interface ClassGroup {
  key: string;
  label: string;
  total: Figure;
  lineCount: number;
  unverifiedCount: number;
}

/** The accounts of the balance sheet that have a balance. The law adjusts no other. */
export function classifyLines(lines: readonly ParsedMizanLine[]): ClassifiedLine[] {
  // Whether the period's result still lies on the income accounts; it decides what a balance on
  // 590 or 591 means.
  const { hasSyntheticPnl: resultStillOpen } = buildBalanceSheet(lines);
  // The carried rule has to come first: both it and a rule in the table match '59', and the first
  // match wins. It makes the balance equity instead of the period's result.
  const rules = [...(resultStillOpen ? [CARRIED_RESULT_RULE] : []), ...MONETARY_CLASS_RULES.value];
  return lines.filter(hasBalance).flatMap((line) => {
    const rule = rules.find(({ prefixes }) => isUnder(line.accountCode, prefixes));
    // The rules cover codes that begin with 1 to 5; income and cost accounts match none and drop
    // out here.
    return rule ? classified(line, rule) : [];
  });
}

function classified(line: ParsedMizanLine, rule: ClassRule): ClassifiedLine {
  const code = line.accountCode.trim();
  // The side follows from the code, not from the sign. Accumulated depreciation of 300 on 257 is
  // therefore an asset of -300, which reduces the non-monetary assets it belongs to.
  const side = isUnder(code, ['1', '2']) ? 'aktif' : 'pasif';
  const value = side === 'aktif' ? debitNetOf(line) : creditNetOf(line);
  // An account missing from the chart gets its own doubt whatever the rule says; the class and
  // label still come from the rule.
  const doubt = tekduzenAccount(extractMainAccountCode(code) ?? '') ? rule.doubt : UNKNOWN_ACCOUNT_DOUBT;
  return {
    code,
    name: line.accountName,
    side,
    monetaryClass: rule.monetaryClass,
    classLabel: MONETARY_CLASS_LABELS[rule.monetaryClass],
    ruleLabel: rule.label,
    verification: doubt ? 'DOGRULANMALI' : 'DAYANAKLI',
    note: doubt ?? rule.note ?? null,
    balance: { ...figure(value, [mizanRef(line, value)], { unit: 'para' }), value },
  };
}

export const isUnverified = ({ verification }: ClassifiedLine): boolean => verification === 'DOGRULANMALI';

export const totalOf = (lines: readonly ClassifiedLine[]): Decimal =>
  sumOf(lines, ({ balance }) => balance.value);

/**
 * The period's result, class 'donem_sonucu', matches no row, so the totals of the groups don't
 * have to balance while 590 or 591 has an amount.
 */
const GROUPS: readonly (readonly [key: string, label: string, Side, MonetaryClass])[] = [
  ['parasal_varlik', 'Parasal varlıklar', 'aktif', 'parasal'],
  ['parasal_olmayan_varlik', 'Parasal olmayan varlıklar', 'aktif', 'parasal_olmayan'],
  ['parasal_yukumluluk', 'Parasal yükümlülükler', 'pasif', 'parasal'],
  ['parasal_olmayan_yukumluluk', 'Parasal olmayan yükümlülükler', 'pasif', 'parasal_olmayan'],
  ['ozkaynak', 'Özkaynaklar (dönem sonucu hariç)', 'pasif', 'ozkaynak'],
];

export const groupsOf = (lines: readonly ClassifiedLine[]): ClassGroup[] =>
  GROUPS.map(([key, label, side, monetaryClass]) => {
    const own = lines.filter((line) => line.side === side && line.monetaryClass === monetaryClass);
    // A group without lines is still returned, with a count of 0, so the result has the same rows
    // for each trial balance.
    return {
      key,
      label,
      total: figure(
        totalOf(own),
        own.flatMap(({ balance }) => balance.sources),
        { unit: 'para' },
      ),
      lineCount: own.length,
      unverifiedCount: own.filter(isUnverified).length,
    };
  });
