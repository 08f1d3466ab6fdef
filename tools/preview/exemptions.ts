/*
 * Saves two exemption runs for a company, records the sale of a machine from the first and ends
 * with the research imports. The first run's machines are read back before one is changed, because
 * the change needs its id and version. Amounts are in hundredths here too, though the digits are
 * grouped in threes: 275_000_000 is 2,750,000.00.
 */
import type { TestCore } from '#main/testing/test-core.ts';
import { addResearchImports } from './research-imports.ts';

const RESEARCH = {
  wizard: 'm13',
  recipient: 'arge_merkezi',
  recipientDocumentKnown: 'evet',
  exclusiveUse: 'evet',
  isNew: 'evet',
  taxOfficeDocument: 'evet',
  machineList: 'evet',
} as const;

/** A technology company's exempt sales and machines; one machine was sold too early. */
export async function addExemptions(core: TestCore, companyId: string): Promise<void> {
  const { request } = core;
  // The input totals agree with the machine list: the two of kind "yeni" make 185,000,000 +
  // 90,000,000 = 275,000,000, and the "aksam" entry is the 9,000,000 out of scope. Change them
  // together.
  const { id: runId } = await request('istisna.kdvKaydet', {
    companyId,
    title: 'CNC işleme merkezi alımı',
    input: {
      ...RESEARCH,
      date: '2024-05-10',
      newAmountMinor: 275_000_000,
      outOfScopeAmountMinor: 9_000_000,
      vat: { loadedDirectMinor: 1_800_000, otherCalculatedVatMinor: 8_400_000 },
    },
    filingLineCode: '329',
    filingLineSource: 'GİB e-Beyan KDV rehberi, 2024',
    machines: [
      {
        description: 'CNC dik işleme merkezi',
        kind: 'yeni',
        amountMinor: 185_000_000,
        purchaseDate: '2024-05-10',
        invoiceNo: 'MKN2024000000118',
      },
      {
        description: 'Takım ölçme cihazı',
        kind: 'yeni',
        amountMinor: 90_000_000,
        purchaseDate: '2024-05-17',
      },
      { description: 'Takım tutucu seti', kind: 'aksam', amountMinor: 9_000_000, purchaseDate: '2024-05-17' },
    ],
  });
  const { runs } = await request('istisna.kdvKayitlari', { companyId });
  // Found by its description, which must match the text saved above letter for letter; otherwise
  // no sale is recorded.
  const sold = runs[0]?.machines.find(({ description }) => description === 'Takım ölçme cihazı');
  // Sends the stored fields back unchanged along with the sale, which falls less than eighteen
  // months after the purchase of 2024-05-17.
  if (sold)
    await request('istisna.kdvMakineKaydet', {
      companyId,
      runId,
      id: sold.id,
      version: sold.version,
      description: sold.description,
      kind: sold.kind,
      amountMinor: sold.amountMinor,
      purchaseDate: sold.purchaseDate,
      eventKind: 'satis',
      eventDate: '2025-11-03',
      eventNote: 'İkinci el satış',
    });
  // This run lists components instead of machines: 1,450,000.00 and 125,000.00.
  await request('istisna.kdvKaydet', {
    companyId,
    title: 'Depo otomasyonu lisansları, Aralık',
    input: {
      wizard: 'gecici20',
      date: '2025-12-22',
      producedInZone: 'evet',
      entrepreneurInZone: 'evet',
      earningsExemptPeriod: 'bilinmiyor',
      components: [
        { key: 'software', kind: 'is_uygulamalari', amountMinor: 145_000_000 },
        { key: 'egitim', kind: 'egitim', amountMinor: 12_500_000 },
      ],
      vat: { loadedDirectMinor: 11_250_000, otherCalculatedVatMinor: 3_900_000 },
    },
  });
  await addResearchImports(core, companyId);
}
