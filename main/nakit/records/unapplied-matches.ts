import { type Issue, issue } from '#shared/money/issue.ts';
import { src } from '#shared/money/source-ref.ts';
import { isOpenCheque } from '#shared/nakit/records/cheques.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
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
  return [...Map.groupBy(inBalance, ({ statementId }) => statementId)].flatMap(([id, matches]) =>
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
}
