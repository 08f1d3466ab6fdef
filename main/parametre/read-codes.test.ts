/*
 * Holds the built-in legal values and the code that reads them together, from both sides.
 * READ_CODES gathers the codes that the domains export, and the first test asks that each has a
 * built-in value on two sample days or is left to the user. The last test goes the other way: each
 * built-in code must be in READ_CODES or match a pattern in LOOKED_UP, which groups the exceptions
 * by reason. So a new built-in value needs an entry in one of the two.
 */
import { expect, test } from 'vitest';
import { INFLATION_PARAMETER_CODES } from '#engine/kapanis/enflasyon/law.ts';
import * as bookCodes from '#shared/analiz/defter/parameters.ts';
import { LOAN_TAX_CODES } from '#shared/banka/kredi/taxes.ts';
import { PAYROLL_PARAMETER_GROUPS } from '#shared/bordro/parameter-views.ts';
import { AUDIT_THRESHOLD_UNITS } from '#shared/denetim/audit/thresholds.ts';
import { LEGAL_RATE_TYPES, SURCHARGE_MINIMUM_CODE } from '#shared/karar/faiz/legal-rate-types.ts';
import { DEPOSIT_STOPAJ_CODES } from '#shared/karar/hesap/constants.ts';
import {
  COMPLIANCE_PARAM_CODES,
  RENT_WITHHOLDING_CODE,
  SUPHELI_ALACAK_SINIRI_KODU,
  TCMB_AVANS_FAIZ_KODU,
  YASAL_HAD_KODLARI,
} from '#shared/parametre/codes.ts';
import { DD_PARAMETRELER } from '#shared/parametre/doviz/parametreler.ts';
import { INFLATION_PARAMETER_CODE } from '#shared/parametre/inflation.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '#shared/parametre/seeds/index.ts';
import { USER_ENTERED_PARAMETERS } from '#shared/parametre/seeds/user-entered.ts';
import { resolveParameter } from '#shared/parametre/versions.ts';
import { ARGE_IND_PARAMETERS, ARGE_IND_STAFF_PARAMETERS } from '#shared/tesvik/arge/parameters.ts';
import { GIRIS_PARAMETERS } from '#shared/tesvik/girisim/parameters.ts';
import { IHRAC_PROFILE_PARAMETERS } from '#shared/tesvik/ihracat/profile.ts';
import { ISTISNA_KODLARI } from '#shared/tesvik/istisna/catalogue.ts';
import { ARGE_CODES, ARGE_STAFF_CODES } from '#shared/tesvik/personel/parameters.ts';
import { TGB_EXEMPTION_RATE } from '#shared/tesvik/teknokent/exemption.ts';
import { KV_KODLARI, VERGI_PARAMETRE_KODLARI } from '#shared/vergi/parameter-codes.ts';

/** Every domain that reads the ledger names its codes here. */
const READ_CODES: readonly string[] = [
  ...Object.values(bookCodes),
  ...PAYROLL_PARAMETER_GROUPS.flatMap(({ codes }) => codes),
  ...COMPLIANCE_PARAM_CODES,
  ...[...DEPOSIT_STOPAJ_CODES.value, ...LEGAL_RATE_TYPES.value].map(({ code }) => code),
  ...Object.values(LOAN_TAX_CODES.value).flatMap((codes) => Object.values(codes)),
  ...Object.keys(AUDIT_THRESHOLD_UNITS),
  ...DD_PARAMETRELER.map(({ code }) => code),
  SURCHARGE_MINIMUM_CODE,
  INFLATION_PARAMETER_CODE.value,
  ...Object.values(INFLATION_PARAMETER_CODES.value),
  TCMB_AVANS_FAIZ_KODU,
  RENT_WITHHOLDING_CODE,
  SUPHELI_ALACAK_SINIRI_KODU,
  ...Object.values(YASAL_HAD_KODLARI),
  ...Object.values(ISTISNA_KODLARI),
  ...Object.values(ARGE_IND_PARAMETERS),
  ...Object.keys(ARGE_IND_STAFF_PARAMETERS),
  ...Object.values(GIRIS_PARAMETERS),
  // No decision of 2025 or 2026 names a ratio for other staff: the statute's holds.
  ...ARGE_STAFF_CODES.filter((code) => code !== ARGE_CODES.remote.other),
  TGB_EXEMPTION_RATE,
  ...Object.values(IHRAC_PROFILE_PARAMETERS),
  // The rate of manufacturing income starts in 2027.
  ...Object.values(VERGI_PARAMETRE_KODLARI)
    .flat()
    .filter((code) => code !== KV_KODLARI.uretimOrani),
];

// Each day is a case of its own, so a failure tells which year lacks the value. A code whose first
// built-in value began on 2026-01-01 would fail for 2025-10-01 and pass for 2026-10-01, unless the
// user is to enter it.
test.each(['2025-10-01', '2026-10-01'])(
  'on %s every code that is read has a value, or is the user’s to enter',
  (day) => {
    // A code is lacking only when both lookups come back empty. The check runs on
    // DEFAULT_LEGAL_PARAMETERS, the set that legalParameterSet falls back on while the ledger
    // holds no usable row.
    const lacking = READ_CODES.filter(
      (code) => !resolveParameter(DEFAULT_LEGAL_PARAMETERS, code, day) && !USER_ENTERED_PARAMETERS[code],
    );
    // Comparing with an empty list instead of a count makes a failure print the missing codes.
    expect(lacking).toEqual([]);
  },
);

/** Built-in values that no calculation has to read, by the reason for which they stand in the ledger. */
const LOOKED_UP: Readonly<Record<string, readonly RegExp[]>> = {
  'conditions of an incentive certificate: the certificate itself holds what was granted': [
    /^TESVIK_ASGARI_TUTAR_KIRALAMA$/,
    /^TESVIK_(GAYRIMADDI_SINIRI|EKOSISTEM_ORANI)$/,
    /^TESVIK_FAIZ_(PAYI|PUAN_SINIRI|TAVAN_ORANI|TAVANI)_(TEKNOLOJI_YEREL|STRATEJIK|ONCELIKLI|HEDEF)$/,
    /^TESVIK_FAIZ_(KREDI_PAYI|SURESI)$/,
    /^TESVIK_MAKINE_(DESTEK_ORANI|BIRIM_FIYAT|TAVAN_ORANI|TAVANI_TEKNOLOJI_YEREL|TAVANI_STRATEJIK)$/,
    /^TESVIK_SGK_(ISVEREN_PAYI_B6|SURESI_B[1-6]|SURESI_HAMLE(_B6)?|EK_SURE_B6|ISCI_SURESI_B6)$/,
    /^TESVIK_2012_(YKO_OSB|SGK_SURESI|SGK_SURESI_OSB)_B[1-6]$/,
    /^TESVIK_2012_(YKO_STRATEJIK|INDIRIM_STRATEJIK)$/,
  ],
  'terms of a deferral that the tax office decides on': [
    /^TECIL_48A?_(TEMINATSIZ_TUTAR|TEMINAT_ORANI)$/,
    /^TECIL_48A_(AZAMI|UZATILABILIR)_SURE_AY$/,
  ],
  'taxes and withholdings that the user takes from his contract or receipt': [
    /^(BSMV_KONUT|BSMV_KAMBIYO|KKDF_KONUT|KKDF_VADELI_ITHALAT)$/,
    /^KKDF_YURTDISI_(TL_(1YIL|UZUN)|DOVIZ_([123]YIL|UZUN))$/,
    /^STOPAJ_(YILLARA_YAYGIN_INSAAT|KAR_PAYI)$/,
    /^TCMB_REESKONT_FAIZ_YILLIK$/,
  ],
  'limits of single transactions and periods, of which the forms remind in words': [
    /^(VUK_FATURA_SINIRI|VUK_TEVSIK_SINIRI)$/,
    /^(AKV_MUAF_DONEM_SAYISI|KV_ZARAR_MAHSUP_YILI|NAKDI_SERMAYE_DONEM_SAYISI)$/,
    /^(TTK376_GECICI_MADDE_SON_TARIH|KDV_TECIL_TERKIN_SON_TARIH)$/,
    /^(TEBLIG49_RAPOR_SURESI_AY|VUK_TASDIK_EK_SURE_GUN|VUK_TASDIK_RAPORU_CEZA_ORANI)$/,
  ],
  'payroll items that the user enters as they were decided for the workplace': [
    /^ASGARI_UCRET_DESTEGI_KAZANC_SINIRI(_TIS)?$/,
    /^SGK_OZEL_SIGORTA_ISTISNA_ORANI$/,
  ],
  'read, though they have no value on every day': [
    /^(ARGE_UZAKTAN_DIGER|KV_URETIM_ORANI|TECIL_FAIZI_OZEL_YILLIK)$/,
    /^TESVIK_ASGARI_TUTAR_STRATEJIK(_YUKSEK|_DONUSUM)?$/,
    /^TESVIK_2012_IMALAT_(EK_KATKI|INDIRIM)$/,
    /^(TEBLIG49_ESIK_(KALEM|TOPLAM|32_INDIRIM)|VUK_MUK355_TASDIK_RAPORU_CEZASI)$/,
  ],
};

test('every other built-in value is read by a calculation: a limit that nothing reads is a rule forgotten', () => {
  // The reasons are keys for the reader; the check needs the patterns alone. None carries the g
  // flag, so a pattern keeps no position between calls and can be tried on one code after another.
  const known = Object.values(LOOKED_UP).flat();
  // A code stands in the seeds once per version, and the Set leaves it once in the report. The
  // patterns are anchored at both ends, so a family admits just what it spells out: SURESI_B[1-6]
  // lets TESVIK_SGK_SURESI_B6 through, while a TESVIK_SGK_SURESI_B7 would be reported until it is
  // read or listed. A code that a filter drops from READ_CODES counts as unread here too, unless
  // another entry brings it in.
  const unread = new Set(
    DEFAULT_LEGAL_PARAMETERS.map(({ code }) => code).filter(
      (code) => !READ_CODES.includes(code) && !known.some((family) => family.test(code)),
    ),
  );
  expect([...unread]).toEqual([]);
});
