/*
 * Builds one currency sale file through the program's requests. The rates come first, then the
 * file, whose id the items, limits and sales all carry. Three sales follow, and the first is then
 * moved on to its realised state. Amounts are in hundredths, while rates are decimal strings.
 * Unlike the cash records, the dates are fixed, so they don't move with today.
 */
import type { TestCore } from '#main/testing/test-core.ts';
import { DD_KODLARI, destekOraniKodu } from '#shared/parametre/doviz/parametreler.ts';

/** A currency sale file with made-up rates: a realised sale, one in preparation and one that a limit stops. */
export async function addCurrencySales({ request: call }: TestCore, companyId: string): Promise<void> {
  const values = {
    [DD_KODLARI.azamiPozisyonOrani]: '0.1',
    [DD_KODLARI.komisyonOrani]: '0.01',
    [destekOraniKodu('ihracat')]: '0.02',
  };
  // The values are valid from a day before the form and sale dates used below. Awaiting inside the
  // loop adds them one after another.
  for (const [code, value] of Object.entries(values))
    await call('uyum.parametreEkle', {
      code,
      value,
      name: code,
      validFrom: '2025-01-01',
      basis: 'Önizleme değeri',
      category: 'doviz_donusum',
      valueType: 'oran',
    });
  const file = await call('dovizDonusum.dosyaKaydet', {
    companyId,
    label: 'Ocak 2026 satışları',
    formDate: '2026-01-05',
    netSalesMinor: 184_250_000_00,
    netSalesSource: 'belge',
    netSalesSourceNote: '2024 kurumlar vergisi beyannamesi',
    denominatorMinor: 97_640_500_00,
    operatingProfitMinor: -1_250_000_00,
  });
  const of = { companyId, fileId: file.id };
  // Both items share currency, rate and valuation date; they differ in kind, description and
  // amount.
  const item = { ...of, currency: 'USD', rate: '42.1035', valuationDate: '2026-01-02' } as const;
  await call('dovizDonusum.kalemKaydet', {
    ...item,
    kind: 'bankalar',
    description: 'Vadesiz döviz hesabı',
    amountMinor: 215_400_00,
  });
  await call('dovizDonusum.kalemKaydet', {
    ...item,
    kind: 'verilen_cekler',
    description: 'Satıcıya verilen döviz çeki',
    amountMinor: 40_000_00,
  });
  for (const [limitType, amountMinor] of [
    ['satis', 9_000_000_00],
    ['destek', 150_000_00],
  ] as const)
    await call('dovizDonusum.limitKaydet', {
      ...of,
      limitType,
      amountMinor,
      entryKind: 'teyit',
      entryDate: '2026-01-06',
      reference: 'Y-118',
    });
  // The extra fields are spread last so that a sale can replace a default, as the third one does
  // with its kind.
  const sale = (saleDate: string, amountMinor: number, fields: object = {}) =>
    call('dovizDonusum.islemKaydet', {
      ...of,
      kind: 'ihracat',
      currency: 'USD',
      rate: '42.3511',
      saleDate,
      amountMinor,
      ...fields,
    });
  // The status change needs the id and the version that saving returned.
  const { id, version } = await sale('2026-01-08', 85_000_00, { reference: 'DK-2026-0041' });
  await call('dovizDonusum.islemDurum', {
    companyId,
    id,
    version,
    target: 'gerceklesti',
    reason: 'Banka dekontu geldi',
  });
  // Stays in its first state and carries a verified deduction of 1,250.00.
  await sale('2026-01-14', 62_500_00, {
    deductions: [{ name: 'Havale masrafı', amountMinor: 1_250_00, verified: true }],
  });
  await sale('2026-01-15', 240_000_00, { kind: 'hizmet', basisDate: '2025-06-30' });
}
