import { type Issue, issue } from '#shared/money/issue.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import { duePayments } from '#shared/nakit/daily/due-payments.ts';
import { liraCharges } from '#shared/nakit/daily/paid-in-lira.ts';
import { isExchange } from '#shared/nakit/ekstre/own-transfers.ts';
import { isOpenCheque } from '#shared/nakit/records/cheques.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoney, formatMoneyMinor } from '#shared/text/display.ts';
import type { NakitData } from './cash-data.ts';

/** Money that a balance holds already, while the record for which it moved still counts as to come or to go. */
export function unappliedMatchIssues(data: NakitData): Issue[] {
  const open = new Set(
    [
      ...data.installments,
      ...data.products.filter(({ status }) => status === 'aktif'),
      ...data.cheques.filter(isOpenCheque),
      ...data.cashflowWithPromises.filter(isOpenCashflowItem),
    ].flatMap((record) =>
      'linkedId' in record && record.linkedId ? [record.id, record.linkedId] : record.id,
    ),
  );
  const inBalance = data
    .unappliedMatches()
    .filter(
      ({ recordId, bankAccountId, date }) =>
        open.has(recordId) &&
        data.balances.some((row) => row.bankAccountId === bankAccountId && row.balanceDate >= date),
    );
  const matched = [...Map.groupBy(inBalance, ({ statementId }) => statementId)].flatMap(([id, matches]) =>
    matches.slice(0, 1).map(({ companyId, accountLabel }) =>
      issue(
        'ekstre_uygulanmadi',
        'uyari',
        `${accountLabel}: ekstredeki ${matches.length} hareket bir kayıtla eşleşti ama kayda işlenmedi. Bakiye bu parayı içeriyor, kayıt ise hâlâ bekliyor; tahminlerde iki kez sayılıyor. Ekstre ve Mutabakat ekranında önerileri uygulayın.`,
        {
          subjectId: id,
          companyId,
          sources: [src('kayit', id, `Ekstre · ${accountLabel}`, { table: 'bank_statements' })],
        },
      ),
    ),
  );
  return [...matched, ...openLoansPaidInLira(data)];
}

/** No record can be matched with the lira that paid a loan in another currency. */
function openLoansPaidInLira(data: NakitData): Issue[] {
  const owed = duePayments(data).filter(({ currency, amountKnown }) => currency !== 'TRY' && amountKnown);
  if (!owed.length) return [];
  const chargeFor = liraCharges(
    // Lira for which the company bought the currency paid no loan yet.
    data.liraMovements().filter(({ text }) => !isExchange(text)),
    data.rateTable,
    data.asOf,
  );
  for (const money of data.movedMoney) if (money.inLira) chargeFor(money);
  return owed.flatMap(({ payDay, amount, sources, ...due }) => {
    const charge = payDay && chargeFor({ ...due, date: payDay, amountMinor: BigInt(decimalToMinor(amount)) });
    const isInBalance = data.balances.some(
      (row) => charge && row.bankAccountId === charge.bankAccountId && row.balanceDate >= charge.txDate,
    );
    return charge && isInBalance
      ? issue(
          'ekstre_uygulanmadi',
          'uyari',
          `${charge.accountLabel}: ${formatDateTR(charge.txDate)} günü çıkan ${formatMoneyMinor(-charge.amountMinor)}, ${formatMoney(amount, due.currency)} tutarındaki ${due.productType} ödemesi görünüyor. Bakiyeden düşen bu ödeme tahminlerde hâlâ bekliyor; ödemesini kaydedin.`,
          { subjectId: charge.id, companyId: charge.companyId, sources: [...sources] },
        )
      : [];
  });
}
