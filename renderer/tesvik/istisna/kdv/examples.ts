/*
 * Provides one filled-in example for each wizard, as the texts a user would type: dates in ISO
 * form, amounts in Turkish notation, and the values of choices. The keys must be those of the
 * wizard's fields. The test sets them one by one and expects no validation issue, so an example
 * needs at least one price and the kind that belongs to a software price.
 */
import type { KdvWizard } from '#shared/tesvik/istisna/kdv/vocabulary.ts';

/**
 * Spread into four examples; the import wizard has none of these fields. '120.000,00' reads as
 * 120000 lira.
 */
const VAT = {
  loadedDirect: '120.000,00',
  loadedShared: '15.000,00',
  otherCalculatedVat: '80.000,00',
  carriedIn: '10.000,00',
};

/** Values by field, so that a first-time user sees a whole calculation. */
export const KDV_SIHIRBAZ_ORNEKLERI: Readonly<Record<KdvWizard, Readonly<Record<string, string>>>> = {
  gecici20: {
    date: '2026-03-16',
    producedInZone: 'evet',
    entrepreneurInZone: 'evet',
    earningsExemptPeriod: 'evet',
    softwareKind: 'is_uygulamalari',
    softwareAmount: '1.450.000,00',
    bakim_destek: '180.000,00',
    supportKind: 'bakim_destek',
    ...VAT,
  },
  m13: {
    date: '2026-02-10',
    recipient: 'arge_merkezi',
    recipientDocumentKnown: 'evet',
    exclusiveUse: 'evet',
    isNew: 'evet',
    taxOfficeDocument: 'evet',
    machineList: 'evet',
    newAmount: '2.750.000,00',
    outOfScopeAmount: '90.000,00',
    ...VAT,
  },
  d13: {
    date: '2026-04-21',
    certificateHolder: 'evet',
    withinValidity: 'evet',
    inList: 'evet',
    realisedAsPlanned: 'evet',
    machineAmount: '6.300.000,00',
    softwareAmount: '420.000,00',
    outOfListAmount: '150.000,00',
    ...VAT,
  },
  hizmet_ihracati: {
    date: '2026-05-29',
    foreignCustomer: 'evet',
    benefitAbroad: 'evet',
    alsoGecici20: 'hayir',
    hizmet: '960.000,00',
    ...VAT,
  },
  ithalat: {
    date: '2026-01-19',
    recipientQualifies: 'evet',
    exclusiveUse: 'evet',
    deductionRight: 'evet',
    yeni_makine: '1.880.000,00',
    diger: '240.000,00',
  },
};
