/*
 * Checks whether the cost accounts of class 7 were closed by their reflection accounts, separately
 * for the two options 7/A and 7/B. The debits of the costs are compared with the credits of the
 * reflections, and what is left open under either option becomes both the evidence and the impact
 * of the item. Accounts that were never used make the check not applicable.
 */
import { creditSum, debitSum, groupFigure, wasUsed } from '#shared/analiz/tablolar/lines/group-sum.ts';
import { figure } from '#shared/money/figure.ts';
import { formatTRY } from '#shared/text/display.ts';
import { CLOSING_CHECK_ACCOUNTS } from '../accounts.ts';
import { itemOf } from '../item.ts';
import type { ChecklistInput, ChecklistItem } from '../records.ts';
import { withInterim } from '../texts.ts';

const accounts = CLOSING_CHECK_ACCOUNTS.value;
/**
 * Serves only the test for use, which needs the cost and reflection accounts of both options
 * together.
 */
const COST_ACCOUNTS = [
  ...accounts.costAccounts7A,
  ...accounts.reflection7A,
  ...accounts.costAccounts7B,
  ...accounts.reflection7B,
];
const item = itemOf('YANSITMA');

export function reflectionItem({ lines }: ChecklistInput, interim: boolean): ChecklistItem {
  const costsA = debitSum(lines, accounts.costAccounts7A);
  const reflectedA = creditSum(lines, accounts.reflection7A);
  const costsB = debitSum(lines, accounts.costAccounts7B);
  const reflectedB = creditSum(lines, accounts.reflection7B);
  const groups = [costsA, reflectedA, costsB, reflectedB];
  // Both tests are needed: accounts that were used and then closed may show no balance, and they
  // should be reported as done, not as unused.
  if (!groups.some(({ found }) => found) && !wasUsed(lines, COST_ACCOUNTS))
    return item('uygulanmaz', {
      message: 'Mizanda 7 sınıfı maliyet hesabı kullanılmamış.',
      recommendation: 'Maliyet hesapları kullanılıyorsa dönem sonunda yansıtma kayıtlarını yapın.',
      evidence: groupFigure(costsA),
    });

  // Positive when too little was reflected, negative when too much was. With costs of 100 and 120
  // reflected under 7/A, and 50 and 30 under 7/B, the two are -20 and 20; the total is 40, where a
  // plain sum would give zero.
  const openA = costsA.value.minus(reflectedA.value);
  const openB = costsB.value.minus(reflectedB.value);
  // Too much reflected under one option must not hide too little under the other.
  const total = openA.abs().plus(openB.abs());
  const evidence = figure(
    total,
    groups.flatMap(({ sources }) => sources),
    { unit: 'para' },
  );
  if (total.isZero())
    return item('yapilmis', {
      message: '7 sınıfı maliyet hesapları yansıtma hesaplarıyla kapatılmış.',
      recommendation:
        'Yansıtmaların gelir tablosundaki doğru hesaplara (62x, 63x, 66x) yapıldığını kontrol edin.',
      evidence,
    });

  // At least one part is added, because a total other than zero means that one of the two
  // differences isn't zero.
  const open: string[] = [];
  if (!openA.isZero()) open.push(`7/A hesaplarında yansıtılmamış ${formatTRY(openA)}`);
  if (!openB.isZero()) open.push(`7/B gider çeşitlerinde 798 ile yansıtılmamış ${formatTRY(openB)}`);
  return item('yapilmamis', {
    message: withInterim(
      `${open.join('; ')} var; gelir tablosu bu tutar kadar eksik veya hatalı sınıflanmış olabilir (program yansıtılmamış tutarı hesap koduna göre dağıtır ve tahmini işaretler).`,
      interim,
    ),
    recommendation:
      '7/A’da 7x0 hesaplarını 7x1 yansıtma hesaplarıyla, 7/B’de 79x gider çeşitlerini 798 ile kapatın.',
    evidence,
    impact: { label: 'Yansıtılmamış maliyet (gelir tablosu sınıflaması)', figure: evidence },
  });
}
