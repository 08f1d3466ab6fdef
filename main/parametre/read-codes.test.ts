import { expect, test } from 'vitest';
import { INFLATION_PARAMETER_CODES } from '#engine/kapanis/enflasyon/law.ts';
import * as bookCodes from '#shared/analiz/defter/parameters.ts';
import { LOAN_TAX_CODES } from '#shared/banka/kredi/taxes.ts';
import { PAYROLL_PARAMETER_GROUPS } from '#shared/bordro/parameter-views.ts';
import { AUDIT_THRESHOLD_UNITS } from '#shared/denetim/audit/thresholds.ts';
import { LEGAL_RATE_TYPES, SURCHARGE_MINIMUM_CODE } from '#shared/karar/faiz/legal-rate-types.ts';
import { DEPOSIT_STOPAJ_CODES } from '#shared/karar/hesap/constants.ts';
import { COMPLIANCE_PARAM_CODES, TCMB_AVANS_FAIZ_KODU, YASAL_HAD_KODLARI } from '#shared/parametre/codes.ts';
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

test.each(['2025-10-01', '2026-10-01'])(
  'on %s every code that is read has a value, or is the user’s to enter',
  (day) => {
    const lacking = READ_CODES.filter(
      (code) => !resolveParameter(DEFAULT_LEGAL_PARAMETERS, code, day) && !USER_ENTERED_PARAMETERS[code],
    );
    expect(lacking).toEqual([]);
  },
);
