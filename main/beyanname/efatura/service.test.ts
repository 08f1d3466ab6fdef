/*
 * Takes e-invoice XML through the handlers from the uploaded file to the reconciliation list. The
 * tests cover reading archives and faulty files, the amounts derived from one invoice, saving and
 * archiving, and the lists built from what was stored. `pick` reads files and returns the preview
 * with its token, whereas `store` puts invoices straight into the books. Most cases vary a single
 * sale, so an expected amount can be worked out from it.
 */
import { strToU8, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { EFATURA_XML_LIMITLERI } from '#shared/beyanname/efatura/limits.ts';
import { testCore } from '../../testing/test-core.ts';
import { invoiceXml, OWN_TAX_NO, type TestInvoice, testInvoices } from '../../testing/test-invoices.ts';

/**
 * One line of 1.000 at 20 % VAT: 200 tax and 1.200 to pay. The amounts below start from these.
 */
const SALE: TestInvoice = { no: 'S1', lines: [[1000, 20]] };
const reason = 'Yanlış yüklendi';

test('an archive gives its invoices; what is wrong with one file fails only that file', async () => {
  const { pick } = await testInvoices(await testCore());
  const xml = (change: Partial<TestInvoice>) => strToU8(invoiceXml({ ...SALE, ...change }));
  // The folder `..a` merely begins with dots and is accepted, while a real step up or a drive
  // letter is refused. The PDF yields neither an invoice nor an error, and the archive inside the
  // archive is opened. `dev.xml` is a single byte over the limit, and `derin.xml` is well formed
  // but nested 200 deep. Character references in a name are decoded, an undeclared entity is an
  // error.
  const { ozet, faturalar, hatalar } = await pick({
    'mart.zip': zipSync({
      '..a/bir.xml': xml({ party: ['5555555555', '&#350;en &amp; &#xC7;ak'] }),
      'bir.pdf': strToU8('%PDF'),
      'ic.zip': zipSync({ 'kopya.XML': xml({}), 'iki.xml': xml({ no: 'S2', party: [OWN_TAX_NO, 'Ada'] }) }),
      'a\\..\\b.xml': xml({ no: 'S3' }),
      'C:/c.xml': xml({ no: 'S4' }),
      'dev.xml': new Uint8Array(EFATURA_XML_LIMITLERI.value.maxXmlBytes + 1),
      'varlik.xml': xml({ extra: '<Note>&xxe;</Note>' }),
      'yarim.xml': xml({}).slice(0, 300),
      'derin.xml': xml({ extra: `${'<Note>'.repeat(200)}${'</Note>'.repeat(200)}` }),
    }),
    'bos.xml': '',
    'genis.xml': Buffer.from('\ufeff<Invoice/>', 'utf16le'),
    'bozuk.zip': 'PK',
  });
  // The three invoices are `bir.xml`, its copy `kopya.XML` and `iki.xml`. The last has the
  // company's tax number on the other side as well, so no direction can be told.
  expect(ozet).toMatchObject({ faturaSayisi: 3, yeni: 2, mukerrer: 1, yonBelirsiz: 1 });
  // Also checks the order of the preview: the invoice without a direction, then the new sale, then
  // the duplicate.
  expect(faturalar.map(({ karsiUnvan, mukerrerNedeni }) => mukerrerNedeni ?? karsiUnvan)).toEqual([
    'Ada → Ada',
    'Şen & Çak',
    'Aynı ETTN bu seçimde ilk olarak mart.zip › ..a/bir.xml dosyasında var.',
  ]);
  // The order counts here: first the faults inside the archive, then those of the files given
  // directly. The truncated and the deeply nested file share one message.
  expect(hatalar.map(({ ileti }) => ileti)).toEqual(
    [
      'üst klasöre',
      'mutlak',
      '10 MB',
      'tanımsız varlık',
      'eksik ya da bozuk',
      'eksik ya da bozuk',
      'Dosya boş',
      'UTF-16',
      'açılamadı',
    ].map((words) => expect.stringContaining(words)),
  );
});

// Each row has a name, an XML text and the fields that matter. Withholding gives 1.000 + 200 − 140
// = 1.060, and at a rate of 47,03905 the 1.200 euros become 56.446,86 lira. Lines of 990 against a
// total of 1.000 leave −10 as a finding, whereas lines of 1.100 with a discount of 100 on the
// document agree. In the row with a second tax, 1.000 + 500 is the base, 20 % of it is 300, and
// 1.800 is payable.
test.each<[string, string, object]>([
  [
    'VAT is the charged subtotals, before withholding',
    invoiceXml({ ...SALE, withheld: 140 }),
    { kdvMinor: 200_00, tevkifatMinor: 140_00, odenecekMinor: 1060_00, dogrulanmali: false },
  ],
  [
    'a lira invoice ignores its rate',
    invoiceXml({ ...SALE, currency: 'TRL', rate: '20.3' }),
    { paraBirimi: 'TRY', odenecekTlMinor: 1200_00 },
  ],
  [
    'another currency is converted',
    invoiceXml({ ...SALE, currency: 'EUR', rate: '47.03905', type: 'YTBIADE' }),
    { odenecekTlMinor: 56_446_86, iade: true },
  ],
  [
    'a rate is never guessed',
    invoiceXml({ ...SALE, currency: 'USD' }),
    { odenecekTlMinor: null, bulgular: [{ kod: 'KUR_YOK' }] },
  ],
  [
    'lines that don’t add up',
    invoiceXml(SALE).replace('LineExtensionAmount>1000', 'LineExtensionAmount>990'),
    { bulgular: [{ farkMinor: -10_00 }] },
  ],
  [
    'a discount on the document',
    invoiceXml(SALE)
      .replace('LineExtensionAmount>1000', 'LineExtensionAmount>1100')
      .replace('<x:PayableAmount>', '<AllowanceTotalAmount>100</AllowanceTotalAmount>$&'),
    { dogrulanmali: false },
  ],
  [
    'a tax on which VAT is reckoned belongs to its base',
    invoiceXml(SALE)
      .replaceAll('TaxableAmount>1000', 'TaxableAmount>1500')
      .replaceAll('TaxAmount>200', 'TaxAmount>300')
      .replace(
        '<x:LegalMonetaryTotal>',
        '<TaxTotal><TaxSubtotal><TaxAmount>500</TaxAmount><TaxCategory><TaxScheme><TaxTypeCode>0074</TaxTypeCode></TaxScheme></TaxCategory></TaxSubtotal></TaxTotal>$&',
      )
      .replace('PayableAmount>1200', 'PayableAmount>1800'),
    { matrahMinor: 1500_00, kdvMinor: 300_00, odenecekMinor: 1800_00, dogrulanmali: false },
  ],
  [
    'VAT that is only shown, in an envelope',
    `<S><Package><Elements><ElementList>${invoiceXml(SALE).replaceAll('<x:Percent>', '<CalculationSequenceNumeric>-1</CalculationSequenceNumeric>$&')}</ElementList></Elements></Package></S>`,
    { kdvMinor: 0 },
  ],
])('%s', async (_, xml, expected) => {
  // Fresh books for every row, so that the shared ETTN of the sale can't turn a later row into a
  // duplicate.
  const { pick } = await testInvoices(await testCore());
  // `toMatchObject` compares the length of an array exactly, so each XML must yield one invoice,
  // also the one wrapped in an envelope.
  expect((await pick({ 'a.xml': xml })).faturalar).toMatchObject([expected]);
});

test('an invoice is stored once and only with a direction; it comes back only while its ETTN is free', async () => {
  const { owner, companyId, pick, store } = await testInvoices(await testCore());
  // Three fates in one selection: S1 will be a duplicate, S2 has no direction because both parties
  // are the company, and S3 can be saved.
  const { token } = await pick({
    'a.xml': invoiceXml(SALE),
    'b.xml': invoiceXml({ ...SALE, no: 'S2', party: [OWN_TAX_NO, 'Ada'] }),
    'c.xml': invoiceXml({ ...SALE, no: 'S3' }),
  });
  // Stored after the selection was opened, when S1 was still new. Only a second look at saving
  // time can find the duplicate.
  await store(SALE);
  expect(await owner.call('efaturaXml.kaydet', { companyId, token })).toEqual({
    kaydedilen: 1,
    mukerrer: 1,
    yonsuz: 1,
    dogrulanmali: 0,
  });
  // The first save closed the selection, although S2 was never stored.
  await expect(owner.call('efaturaXml.kaydet', { companyId, token })).rejects.toMatchObject({
    code: 'BULUNAMADI',
  });

  const id = (await owner.call('efaturaXml.liste', { companyId })).faturalar[0]?.id ?? '';
  // Archiving frees the ETTN, so the same XML can be saved once more below. It also raises the
  // version, which is why the attempt to bring it back names version 2.
  await owner.call('efaturaXml.arsivle', { id, version: 1, status: 'arsiv', reason });
  const again = await pick({ 'a.xml': invoiceXml(SALE) });
  await owner.call('efaturaXml.kaydet', { companyId, token: again.token, varsayilanYon: 'alis' });
  // The message names the active invoice that now holds the ETTN.
  await expect(owner.call('efaturaXml.arsivle', { id, version: 2, status: 'aktif', reason })).rejects.toThrow(
    '(S1)',
  );
  // The three are the archived S1, the new S1 and S3. Two sales and no purchase show that the
  // default 'alis' didn't override the direction found from the tax number.
  expect((await owner.call('efaturaXml.liste', { companyId, includeArchived: true })).ozet).toMatchObject({
    sayi: 3,
    satis: 2,
    alis: 0,
  });
});

test('a list takes lira amounts: returns negative, withheld VAT out, no invoice without a rate', async () => {
  const { owner, companyId, store } = await testInvoices(await testCore());
  await store(
    { ...SALE, withheld: 140 },
    { no: 'S2', type: 'IADE', lines: [[50, 10]] },
    { ...SALE, no: 'S3', currency: 'USD' },
  );
  // 1.000 + 200 − 140 = 1.060 for the sale, less 50 + 5 for the return, makes 1.005. The dollar
  // invoice has no rate, so it is named as missing instead of being counted as zero.
  expect((await owner.call('efaturaXml.liste', { companyId })).ozet.satisOdenecekTl).toMatchObject({
    value: '1005',
    status: 'kismi',
    missing: ['S3'],
  });
  const build = () => owner.call('efaturaXml.mutabakatListesi', { companyId, yon: 'satis' });
  // The dollar invoice is left out of the list. The base is 1.000 − 50 = 950, and the VAT is what
  // remains after withholding, less that of the return: 200 − 140 − 5 = 55.
  expect(await build()).toMatchObject({
    rowCount: 2,
    baseMinor: 950_00,
    vatMinor: 55_00,
    totalMinor: 1005_00,
  });
  // The same invoices can't be made into a second list.
  await expect(build()).rejects.toThrow('zaten kayıtlı');
});

test('an invoice that is archived leaves the lists that were built with it', async () => {
  const { owner, companyId, store, ledger } = await testInvoices(await testCore());
  await store(SALE, { ...SALE, no: 'S2', date: '2025-03-28' });
  // The ledger knows only S1. The list has 2.400 in two invoices, so 1.200 stays open until S2 is
  // archived.
  ledger('2025-03-01', '2025-03-31', [['2025-03-10', '120.01', 1200, 0, 'S1']]);
  const { id: dosyaId } = await owner.call('efaturaXml.mutabakatListesi', { companyId, yon: 'satis' });
  const days = { baslangic: '2025-03-01', bitis: '2025-03-31' };
  // Matches anew on each call, with the same list id. The list isn't rebuilt in between, so the
  // change must come from archiving the invoice.
  const difference = async () =>
    (await owner.call('mutabakat.eslestir', { companyId, dosyaId, hesapOneki: '120', ...days })).ozet
      .toplamFark.value;
  expect(await difference()).toBe('1200');
  const { faturalar } = await owner.call('efaturaXml.liste', { companyId });
  const id = faturalar.find(({ faturaNo }) => faturaNo === 'S2')?.id ?? '';
  await owner.call('efaturaXml.arsivle', { id, version: 1, status: 'arsiv', reason });
  expect(await difference()).toBe('0');
});
