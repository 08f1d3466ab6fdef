/*
 * Lays out one stored reconciliation letter as a printable document and describes it as a report
 * that takes the id of a letter as its parameter. `build` loads the row, checks the asker's access
 * to its company, and passes the row with the sender's details to a layout function that reads
 * nothing more from the database. Balance, totals and recipient come from the stored row, while
 * the sender's name, tax number and contact details are read afresh from the company. `outlived`
 * is the separate question whether the letter should still go out, and it compares the row with
 * the present ledger.
 */
import { sirketBulunamadi } from '#shared/errors/zv-error.ts';
import { bakiyeCumlesi, bakiyeMetni, letterMoney } from '#shared/musteri/mektup/balances.ts';
import { CARI_MUTABAKAT_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ParagraphSection, ReportDocument } from '#shared/rapor/document.ts';
import { textParam } from '#shared/rapor/params.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { REPORT_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { formatInteger } from '#shared/text/display.ts';
import { findById } from '../../db/history/save.ts';
import { noteBooks } from '../../db/noted-books.ts';
import { reconciliationLetters } from '../../db/schema/index.ts';
import type { ReconciliationLetterRow } from '../../db/stores/musteri/reconciliation-letters.ts';
import { type CompanyRow, getCompany } from '../../db/stores/sirket/companies.ts';
import { choicesOf } from '../../rapor/definitions/record-choices.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { settledBook } from '../../rapor/definitions/settled-records.ts';
import { customerAccessOf } from '../../users/customer-access.ts';
import { requireRecord } from '../access.ts';
import { outdatedLetters } from './settled.ts';

const TITLE = 'Cari hesap mutabakat mektubu';
/**
 * Stands in for a missing tax number of either side, so that the brackets after a name don't print
 * empty.
 */
const NOT_GIVEN = 'belirtilmedi';
export const CARI_MUTABAKAT_MEKTUP_NOTU =
  'Bakiye, mektubun hazırlandığı gündeki muavinden alınmıştır; hata ve unutma müstesnadır.';

export const letterReport: ReportDefinition = {
  code: CARI_MUTABAKAT_REPORT_CODE,
  moduleId: 'musteri',
  // Besides the `export` permission, the asker needs access to customers, since a letter shows
  // what a customer owes.
  isOpenTo: (asker) => customerAccessOf(asker).allowed,
  title: TITLE,
  description:
    'Hazırlanmış bir mektubun karşı tarafa gönderilecek dosyası; Mutabakat mektupları ekranından alınır.',
  permission: 'export',
  formats: ['pdf', 'docx'],
  isLetter: true,
  params: [
    {
      key: 'mektup',
      label: 'Mektup',
      type: 'metin',
      required: true,
      hint: 'Mutabakat mektupları ekranında hazırlanmış mektuplardan biri.',
    },
  ],
  choices: { mektup: choicesOf(reconciliationLetters, reconciliationLetters.counterpartyName) },
  // Answers with the reason why the letter should no longer be sent, or null if there is none. An
  // unknown id gives null here too, because `build` asks for the record itself.
  async outlived(params, db) {
    const letter = findById({ db }, reconciliationLetters, textParam(params, 'mektup') ?? '');
    if (!letter) return null;
    // An answered letter is turned away before the ledger is looked at, so this reason wins even
    // if the balance has changed as well.
    if (letter.stage === 'yanit_geldi') return `${letter.letterNo} mektubu yanıtlandığı için gönderilmedi.`;
    // The result is keyed by letter id, and a letter without an entry is still up to date. Hence a
    // list of one goes in and a missing entry becomes null.
    return (await outdatedLetters(db, [letter])).get(letter.id)?.text ?? null;
  },
  build(params, ctx) {
    const letter = requireRecord(
      ctx,
      reconciliationLetters,
      textParam(params, 'mektup') ?? '',
      'Mutabakat mektubu',
    );
    // Comes straight after loading, before any company details are read: the id is given by the
    // asker, and the company is known only from the row.
    ctx.assertCompanyAccess(letter.companyId);
    noteBooks(settledBook(reconciliationLetters, letter.id));
    const company = getCompany(ctx.db, letter.companyId);
    if (!company) throw sirketBulunamadi();
    return mektupBelgesi(letter, mektupSirketi(company));
  },
};

/** The parts that are there; none when nothing is. */
const present = (separator: string, ...parts: (string | null)[]): string | null =>
  parts
    .map((part) => part?.trim())
    .filter(Boolean)
    .join(separator) || null;

/**
 * Blank fields become null here, not empty text. The layout relies on that: `??` puts in the
 * fallback for the tax number only on null, and `paragraph` drops only null lines. A tax number of
 * two spaces is trimmed to nothing and ends up as "belirtilmedi".
 */
const mektupSirketi = (company: CompanyRow) => ({
  ad: company.name,
  vergiNo: company.taxNo?.trim() || null,
  vergiDairesi: company.taxOffice?.trim() || null,
  adres: present(', ', company.address, present(' ', company.postalCode, company.district, company.city)),
  telefon: company.phone?.trim() || null,
  eposta: company.email?.trim() || null,
});

/**
 * Draws the line on which the recipient writes by hand; the length is in characters.
 */
const dots = (length: number) => '.'.repeat(length);

/**
 * Only null lines are left out. An empty string stays and prints as a blank line, which the reply
 * section uses to set the signature part apart.
 */
const paragraph = (heading: string, ...lines: (string | null)[]): ParagraphSection => ({
  type: 'paragraph',
  heading,
  text: lines.filter((line) => line !== null).join('\n'),
});

function mektupBelgesi(
  letter: ReconciliationLetterRow,
  sender: ReturnType<typeof mektupSirketi>,
): ReportDocument {
  const { letterNo, counterpartyName, counterpartyKey, currency, accountPrefix } = letter;
  const date = formatDateTR(letter.asOfDate);
  // The sender's number was already cleaned in `mektupSirketi`, so `??` is enough. The recipient's
  // comes raw from the row and needs the trim and `||`.
  const [ownTaxNo, taxNo] = [sender.vergiNo ?? NOT_GIVEN, letter.taxNo?.trim() || NOT_GIVEN];
  // Labels are object keys: they keep the order in which they are written, and two equal labels
  // would merge into one. The debit and credit rows both carry the account prefix but differ in
  // their first word.
  const items = (values: Record<string, string>) =>
    Object.entries(values).map(([label, value]) => ({ label, value }));
  // The reply section repeats the date and currency of the stored row, so that a balance written
  // in by hand is comparable with the one stated above it.
  return {
    code: CARI_MUTABAKAT_REPORT_CODE,
    title: TITLE,
    subtitle: `${sender.ad} · ${letterNo}`,
    fileLabel: `${letterNo} ${counterpartyName}`,
    orientation: 'dikey',
    scope: items({
      Gönderen: `${sender.ad} (VKN ${ownTaxNo})`,
      Alıcı: `${counterpartyName} (VKN / TCKN ${taxNo})`,
      'Bakiye tarihi': date,
      'Mektup no': letterNo,
    }),
    sections: [
      paragraph(
        'Gönderen',
        sender.ad,
        `Vergi kimlik no: ${ownTaxNo}${sender.vergiDairesi ? ` (${sender.vergiDairesi})` : ''}`,
        sender.adres,
        present(' · ', sender.telefon, sender.eposta),
      ),
      paragraph(
        `Sayın ${counterpartyName}`,
        `Cari hesap kodu: ${counterpartyKey}`,
        bakiyeCumlesi(letter, sender.ad),
      ),
      {
        type: 'keyValue',
        heading: 'Hesap özeti',
        items: items({
          'Mektup no': letterNo,
          'Cari unvanı': counterpartyName,
          'Vergi kimlik no / TCKN': taxNo,
          'Bakiye tarihi': date,
          [`Borç toplamı (${accountPrefix})`]: letterMoney(letter.debitTotalMinor, currency),
          [`Alacak toplamı (${accountPrefix})`]: letterMoney(letter.creditTotalMinor, currency),
          Bakiye: bakiyeMetni(letter),
          'Para birimi': currency,
          Kaynak: `${letter.sourceLabel} (${formatInteger(letter.entryCount)} hareket)`,
        }),
      },
      paragraph(
        'Cevap',
        '[   ] Yukarıdaki bakiye ile mutabıkız.',
        `[   ] Mutabık değiliz; kayıtlarımıza göre ${date} tarihli bakiye: ${dots(28)} ${currency}   ( ) Siz bize borçlusunuz   ( ) Biz size borçluyuz`,
        `Farkın nedeni / açıklama: ${dots(94)}`,
        '',
        `Unvan: ${counterpartyName}`,
        'Tarih: ....../....../............',
        `Yetkili adı, kaşe ve imza: ${dots(40)}`,
      ),
      paragraph(
        'Not',
        `Cevabınızı en kısa sürede ${sender.eposta ? `${sender.eposta} adresine ya da ` : ''}yazışma adresimize iletmenizi rica ederiz.`,
      ),
    ],
    disclaimer: `${REPORT_DISCLAIMER} ${CARI_MUTABAKAT_MEKTUP_NOTU}`,
  };
}
