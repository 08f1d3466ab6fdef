/*
 * Maps writes of bank records and statements to the reads they outdate, with shared lists for
 * writes of similar reach.
 */
import { CASH_READS, PAYMENT_QUERIES } from './nakit.ts';
import type { StaleRules } from './rules.ts';

const ANY_RECORD = [
  'bankHistory',
  'gorusmeDosyasi',
  'degerlendirme',
  'genelbakis',
  'companies.deletability',
] as const;
const CREDIT = [...ANY_RECORD, 'bankRisk', 'products', 'installments', 'guarantees'] as const;
const FLOW_CLASSES = [
  'bankStatements',
  'statementLines',
  'statementRules',
  'analiz.nakitAkimDogrudan',
  'degerlendirme',
] as const;

/**
 * Keys with a dot name one operation, the others a whole namespace. The lists overlap:
 * bankStatements gets 5 + 12 + 1 = 18 entries, of which 15 differ. The nakit and karar rules have
 * a products key as well, so spreading the domains into one object would keep just one of those
 * lists.
 */
export const banka: StaleRules = {
  bankImport: [...CREDIT, ...PAYMENT_QUERIES, 'bankLimits'],
  statementImport: [...FLOW_CLASSES, 'companies.deletability'],
  bankStatements: [...FLOW_CLASSES, ...CASH_READS, 'accountBalances'],
  statementLines: FLOW_CLASSES,
  'statementLines.apply': [...PAYMENT_QUERIES, 'cheques', 'cashflowItems'],
  statementRules: FLOW_CLASSES,
  banks: [...CREDIT, 'offers', 'bankCosts'],
  bankAccounts: ANY_RECORD,
  bankLimits: [...ANY_RECORD, 'bankRisk'],
  products: CREDIT,
  installments: CREDIT,
  collaterals: ANY_RECORD,
  insurances: ANY_RECORD,
  guarantees: ANY_RECORD,
  covenants: ANY_RECORD,
  offers: ANY_RECORD,
  bankProcesses: ANY_RECORD,
  renewals: ANY_RECORD,
  bankCosts: ANY_RECORD,
  merchants: ANY_RECORD,
  teklifAktarim: ['offers', 'degerlendirme'],
  nitel: ['gorusmeDosyasi'],
  bankaRating: ['degerlendirme'],
  gorusmeDosyasi: ['covenants', 'degerlendirme', 'genelbakis'],
};
