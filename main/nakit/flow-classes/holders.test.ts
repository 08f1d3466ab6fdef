/*
 * Takes a bank statement from a picked file to flow classes and checks how the names in a
 * company's 2025 trial balance steer the result. The test first renames the company, fills the
 * trial balance and stores a bank account, because classification looks up the names of the
 * company and its account holders. One statement line is then imported per expected row, and the
 * classes are compared by position.
 */
import { eq } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { saveWithHistory } from '../../db/history/save.ts';
import { bankAccounts, companies } from '../../db/schema/index.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testCash } from '../../testing/test-cash.ts';
import { pickLines } from '../../testing/test-picked-file.ts';

test('whose account it is in the books tells what a transfer’s text leaves open, and no name is read as a word', async () => {
  const { core, owner, repo, companyId, bankId } = await testCash();
  const books = testBooks(core.database);
  // The company's name matters to the row that names BORA TAN İNŞAAT as receiver: account 331.02
  // belongs to Bora Tan, yet the incoming 16 must stay MUSTERI_TAHSILAT and not become ORTAK.
  core.database.db
    .update(companies)
    .set({ name: 'Bora Tan İnşaat Ltd. Şti.' })
    .where(eq(companies.id, companyId))
    .run();
  const mizan = books.mizan(books.period(companyId, 2025));
  // Can Kaya stands under both 120.07 and 320.07, so only the sign can decide: +10 is expected as
  // MUSTERI_TAHSILAT and -11 as TEDARIKCI_ODEME.
  for (const [accountCode, accountName] of [
    ['331.01', 'Ali Erdem'],
    ['320.01', 'Demir Makine San. Tic. Ltd. Şti.'],
    ['320.02', 'Ortaklar Gıda A.Ş.'],
    ['335.01', 'Ayşe Ak'],
    ['120.07', 'Can Kaya'],
    ['320.07', 'Can Kaya'],
    ['120.08', 'Sosyal Güvenlik Kurumu'],
    ['331.02', 'Bora Tan'],
    ['331.03', 'Emin Müezzinoğlu'],
  ] as const)
    books.lines(mizan.id, [[accountCode, 1]], { accountName });
  const account = { companyId, bankId, label: 'Vadesiz', currency: 'TRY' };
  const bankAccountId = saveWithHistory(bankAccounts, account, repo).id;
  // Each row holds text, amount and expected class. Ali Erdem's name alone gives ORTAK, but words
  // such as KİRASI or FATURA outweigh it, while ALİ YILMAZ has no account here and gets
  // TEDARIKCI_ODEME.
  const expected = [
    ['GİDEN EFT ALİ ERDEM', -1, 'ORTAK'],
    ['ALİ ERDEM BORÇ GERİ ÖDEME', -2, 'ORTAK'],
    ['GELEN FAST ALİ ERDEM', 3, 'ORTAK'],
    ['GİDEN EFT ALİ ERDEM KASIM KİRASI', -4, 'KIRA'],
    ['GİDEN EFT ALİ ERDEM FATURA 12', -5, 'TEDARIKCI_ODEME'],
    ['GİDEN EFT ALİ YILMAZ', -6, 'TEDARIKCI_ODEME'],
    ['DEMİR MAKİNE ÖDEMESİ', -7, 'TEDARIKCI_ODEME'],
    ['GİDEN EFT DEMİR MAKİNE TORNA MAKİNESİ ALIMI', -8, 'YATIRIM'],
    ['FAST AYŞE AK', -9, 'PERSONEL'],
    ['GELEN EFT CAN KAYA', 10, 'MUSTERI_TAHSILAT'],
    ['GİDEN EFT CAN KAYA', -11, 'TEDARIKCI_ODEME'],
    ['SOSYAL GÜVENLİK KURUMU PRİM ÖDEMESİ', -12, 'VERGI_SGK'],
    ['BUSINESS KART EKSTRE ÖDEMESİ ALİ ERDEM', -13, 'TEDARIKCI_ODEME'],
    ['ATM PARA ÇEKME ALİ ERDEM', -14, 'DIGER'],
    ['GELEN EFT GÖNDEREN: ALİ ERDEM', 15, 'ORTAK'],
    ['GELEN EFT ADA METAL ALICI BORA TAN İNŞAAT', 16, 'MUSTERI_TAHSILAT'],
    ['EFT ALİ ERDEM 2025 KÂR PAYI 1. TAKSİT', -17, 'ORTAK'],
    ['ALİ ERDEM KASIM MAAŞI', -18, 'PERSONEL'],
    ['ALİ ERDEM', -19, 'ORTAK'],
    ['DEMİR MAKİNE', -20, 'TEDARIKCI_ODEME'],
    ['ÇEK ÖDEMESİ 12345 ALİ ERDEM', -21, 'TEDARIKCI_ODEME'],
    ['GİDEN EFT DEMİR MAKİNE MAKİNE ALIMI', -22, 'YATIRIM'],
    ['DEMİR MAKİNE SAN. TİC. LTD. ŞTİ. - DEMİR MAKİNE ÖDEME', -23, 'TEDARIKCI_ODEME'],
    ['DEMİR MAKİNE SAN. TİC. LTD. ŞTİ.', -24, 'TEDARIKCI_ODEME'],
    ['ORTAKLAR GIDA ÖDEME', -25, 'TEDARIKCI_ODEME'],
    ['GİDEN EFT EMİN MÜEZZİNOĞLU', -26, 'ORTAK'],
  ] as const;
  // Amounts are whole numbers, so -4 is written as "-4,00".
  pickLines(core, [
    'Tarih;Açıklama;Tutar',
    ...expected.map(([text, amount]) => `05.11.2025;${text};${amount},00`),
  ]);
  const picked = await owner.call('statementImport.open', {});
  const token = picked.status === 'ok' ? picked.token : '';
  const { statementId } = await owner.call('statementImport.apply', { companyId, bankAccountId, token });
  const { lines } = await owner.call('statementLines.flowClasses', { statementId });
  // Whole arrays are compared, so a dropped, added or reordered line fails the test as well as a
  // wrong class.
  expect(lines.map(({ flowClass }) => flowClass)).toEqual(expected.map(([, , flowClass]) => flowClass));
});
