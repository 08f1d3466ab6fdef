/*
 * Joins the bank contracts of this folder into one flat list. They come in three forms: plain
 * arrays are spread, groups made by recordContracts are spread through their all member, and
 * single procedures are named one by one.
 */
import { bankContracts } from './banks.ts';
import { collateralContracts, guaranteeContracts, insuranceContracts } from './collaterals.ts';
import { bankCostsReport, costContracts, merchantContracts } from './costs.ts';
import { covenantContracts } from './covenants.ts';
import { gorusmeDosyasiGetir, gorusmeDosyasiOlcumKaydet } from './gorusme.ts';
import { bankHistoryList } from './history.ts';
import { bankImportContracts } from './imports.ts';
import { limitContracts } from './limits.ts';
import { teklifAktarimAktar } from './offer-transfer.ts';
import { offerContracts, offersCompare } from './offers.ts';
import { processAddNote, processContracts, processNotes, renewalContracts } from './processes.ts';
import { installmentContracts, productContracts } from './products.ts';
import { bankaRatingContracts } from './rating.ts';
import { bankRiskAnalysis, bankRiskMonthly } from './risk.ts';

/**
 * Defining a contract in its own file doesn't put it here. offersCompare and processNotes, for
 * instance, are no part of their groups' all and need entries of their own. as const makes this a
 * readonly tuple, so each entry keeps its own type instead of merging into one union.
 */
export const bankaOperations = [
  ...bankImportContracts,
  ...bankContracts,
  ...limitContracts.all,
  ...productContracts.all,
  ...installmentContracts,
  ...collateralContracts.all,
  ...insuranceContracts.all,
  ...guaranteeContracts.all,
  ...merchantContracts.all,
  ...covenantContracts.all,
  ...processContracts.all,
  processNotes,
  processAddNote,
  ...renewalContracts.all,
  ...offerContracts.all,
  offersCompare,
  ...costContracts.all,
  bankCostsReport,
  bankRiskAnalysis,
  bankRiskMonthly,
  bankHistoryList,
  teklifAktarimAktar,
  ...bankaRatingContracts,
  gorusmeDosyasiGetir,
  gorusmeDosyasiOlcumKaydet,
] as const;
