/*
 * Records two stamp-tax exemption papers, then a customs file that is built from the top down. The
 * file's id goes into its two items, the item ids into the lines of one declaration, and the
 * spectrometer's id into two later events. Quantities and exchange rates are passed as decimal
 * text, money as whole hundredths.
 */
import type { TestCore } from '#main/testing/test-core.ts';

/**
 * Spread first in a tax entry, so that a stated assessedMinor replaces the null while paidMinor
 * stays null. The VAT entry does without it because it states both amounts.
 */
const unpaid = { assessedMinor: null, paidMinor: null };

/** The exempt papers of a research company, and the customs file of the instruments that it imports. */
export async function addResearchImports({ request }: TestCore, companyId: string): Promise<void> {
  await request('istisna.damgaKaydet', {
    companyId,
    title: 'Görüntü işleme Ar-Ge sözleşmesi',
    partyName: 'Marmara Teknik Üniversitesi',
    input: {
      docKind: 'arge_tasarim_sozlesmesi',
      date: '2026-02-16',
      basis: '5746_3_4',
      answers: { kapsam: 'evet', ilgi: 'evet' },
      evidence: 'evet',
      amountMinor: 412_500_000,
      feeMinor: 0,
    },
  });
  // A foreign party and a foreign currency, so the rate, its source and its date come along:
  // 186,400.00 EUR at 50.8125 makes 9,471,450.00.
  await request('istisna.damgaKaydet', {
    companyId,
    title: 'Sensör tedarik sözleşmesi',
    partyName: 'Sensortechnik Vertriebsgesellschaft mbH',
    partyDomestic: false,
    input: {
      docKind: 'hizmet_tedarik_sozlesmesi',
      date: '2026-03-04',
      basis: '5746_3_8',
      answers: { proje: 'evet' },
      currency: 'EUR',
      amountMinor: 18_640_000,
      fxRate: '50.8125',
      fxSource: 'TCMB döviz satış',
      fxDate: '2026-03-04',
      copies: 2,
    },
  });
  const file = await request('istisna.gumrukDosyaKaydet', {
    companyId,
    code: 'GM-2026-01',
    title: 'Optik ölçüm laboratuvarı ithalatı',
    pathway: '5746_3_8',
    fileStatus: 'acik',
    approvalStage: 'onaylandi',
    approverRole: 'sanayi_bakanligi',
    docTypeCode: 'arge_muafiyet_yazisi',
    docNo: 'E-58214',
    docDate: '2026-01-20',
    docValidUntil: '2027-01-19',
    docVerified: true,
  });
  const of = { companyId, fileId: file.id };
  // Six pieces are approved for 123,000.00 EUR. The declaration below brings in four of them,
  // which leaves two.
  const spectrometer = await request('istisna.gumrukKalemKaydet', {
    ...of,
    label: 'Taşınabilir spektrometre',
    gtip: '9027.30.00.00.00',
    unit: 'adet',
    approvedQty: '6',
    approvedValueMinor: 12_300_000,
    currency: 'EUR',
    purpose: 'Yüzey kusurlarının tayf ölçümü',
    permitState: 'gerekli_degil',
  });
  // The sparse counterpart of the first item: no gtip, value or currency, a fractional quantity,
  // and a permit state other than the spectrometer's.
  const laser = await request('istisna.gumrukKalemKaydet', {
    ...of,
    label: 'Lazer kaynağı',
    unit: 'adet',
    approvedQty: '2.5',
    permitState: 'gerekli_alinmadi',
  });
  // The spectrometer line is worth 84,600.00 EUR, at 50.9 that is 4,306,140.00, and the fund entry
  // of 258,368.40 is 6 percent of it. The laser line gives nothing but item and quantity, so a
  // line without value, rate and taxes is present too.
  await request('istisna.gumrukBeyannameKaydet', {
    ...of,
    declarationNo: '26340300IM118204',
    declarationDate: '2026-03-11',
    lines: [
      {
        itemId: spectrometer.id,
        qty: '4',
        valueMinor: 8_460_000,
        currency: 'EUR',
        fxRate: '50.9',
        fxDate: '2026-03-10',
        taxes: {
          duty: { ...unpaid, assessedMinor: 9_042_300, exempt: 'evet' },
          fund: { ...unpaid, assessedMinor: 25_836_840, exempt: 'evet' },
          vat: { assessedMinor: 93_100_000, exempt: 'hayir', paidMinor: 93_100_000 },
          otv: { ...unpaid, assessedMinor: 0, exempt: 'hayir' },
          levy: { ...unpaid, assessedMinor: 4_306_000, exempt: 'evet' },
          other: { ...unpaid, assessedMinor: 0, exempt: 'hayir' },
        },
      },
      { itemId: laser.id, qty: '1' },
    ],
  });
  // The quantities of the two events, 3 and 1, add up to the 4 pieces declared.
  const event = { ...of, itemId: spectrometer.id } as const;
  await request('istisna.gumrukOlayKaydet', {
    ...event,
    kind: 'kullanimda',
    eventDate: '2026-03-20',
    qty: '3',
  });
  await request('istisna.gumrukOlayKaydet', {
    ...event,
    kind: 'amac_disi',
    eventDate: '2026-06-02',
    qty: '1',
    note: 'Üretim hattının kalite kontrolüne verildi',
  });
}
