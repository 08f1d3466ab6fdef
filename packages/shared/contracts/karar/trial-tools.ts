/*
 * Declares the decision calculators that work without storing anything: credit trial, early
 * settlement, sale financing and investment, plus the list of loans that can be settled early. The
 * calculators take their input schema from the shared calculation inputs and add a company id, and
 * their answers use the matching result schemas. The loan list takes a company alone and supplies
 * what an early settlement is chosen from.
 */
import { z } from 'zod';
import {
  creditTrialInputSchema,
  earlySettlementInputSchema,
  investmentInputSchema,
  saleFinancingInputSchema,
} from '../../karar/deneme/inputs.ts';
import {
  creditTrialResultSchema,
  earlySettlementResultSchema,
  investmentResultSchema,
  saleFinancingResultSchema,
  settlementProductSchema,
} from '../../karar/deneme/results.ts';
import { defineProcedure } from '../define.ts';
import { idSchema } from '../fields.ts';

/**
 * Spread into each procedure below, so a change here moves the permission and module of the whole
 * group.
 */
const READ = { permission: 'read', module: 'karar' } as const;

export const kararCreditTrial = defineProcedure({
  name: 'karar.creditTrial',
  description:
    'Düşünülen bir kredinin ödeme planını ve şirketin mevcut ödemelerine ekleyeceği aylık yükü hesaplar; kayıt oluşturmaz.',
  input: creditTrialInputSchema.extend({ companyId: idSchema }),
  output: creditTrialResultSchema,
  ...READ,
});

export const kararSettlementProducts = defineProcedure({
  name: 'karar.settlementProducts',
  description: 'Şirketin erken kapatılabilecek aktif kredilerini kalan ödemeleriyle verir.',
  input: z.object({ companyId: idSchema }),
  output: z.array(settlementProductSchema),
  ...READ,
});

export const kararEarlySettlement = defineProcedure({
  name: 'karar.earlySettlement',
  description:
    'Bankanın kapama teklifini aktif bir kredinin kalan ödemeleriyle karşılaştırır; krediyi kapatmaz.',
  input: earlySettlementInputSchema.extend({ companyId: idSchema }),
  output: earlySettlementResultSchema,
  ...READ,
});

/**
 * The company may be missing or null here, as in the investment tool; the credit and settlement
 * tools need one because they work with its existing payments.
 */
export const kararSaleFinancing = defineProcedure({
  name: 'karar.saleFinancing',
  description: 'Vadeli bir satışı tahsilata kadar finanse etmenin maliyetini ve kalan kazancı hesaplar.',
  input: saleFinancingInputSchema.extend({ companyId: idSchema.nullish() }),
  output: saleFinancingResultSchema,
  ...READ,
});

export const kararInvestment = defineProcedure({
  name: 'karar.investment',
  description:
    'Dönemlik nakit akışlarının net bugünkü değerini, iç verim oranını ve geri ödeme süresini hesaplar.',
  input: investmentInputSchema.extend({ companyId: idSchema.nullish() }),
  output: investmentResultSchema,
  ...READ,
});

export const trialToolContracts = [
  kararCreditTrial,
  kararSettlementProducts,
  kararEarlySettlement,
  kararSaleFinancing,
  kararInvestment,
] as const;
