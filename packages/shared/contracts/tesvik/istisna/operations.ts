/*
 * Declares the contract for two procedures on exemption records: a read that supplies the choices
 * a form offers, and a write that archives a record or makes it active again. Both take their
 * permission and module from the shared option sets, so a change to a set reaches the procedures
 * that spread it. The answer shape of a save and the notes shape are exported beside them for use
 * by other contracts.
 */
import { z } from 'zod';
import { ISTISNA_TARGETS } from '../../../tesvik/istisna/catalogue.ts';
import { DAMGA_EXEMPTION_BASES } from '../../../tesvik/veri/stamp-duty-kinds.ts';
import { defineProcedure } from '../../define.ts';
import { nullableText } from '../../fields.ts';
import { companyInput, PERIOD_EXEMPT, statusInput } from '../records.ts';

const ISTISNA = { module: 'tesvik' } as const;
export const ISTISNA_READ = { ...ISTISNA, permission: 'read' } as const;
/**
 * Carries the audit flag and the reason for the period exemption along with the permission. Spread
 * it first in a definition, since a key written after the spread replaces the one from here.
 */
export const ISTISNA_WRITE = {
  ...ISTISNA,
  permission: 'edit',
  audit: true,
  periodExempt: PERIOD_EXEMPT,
} as const;

/**
 * A write answers with the id and version alone, so a screen that shows other fields has to read
 * them again.
 */
export const savedRecordSchema = z.object({ id: z.string(), version: z.int() });

/** What every list of exemption records says above its rows. */
export const notesSchema = z.object({
  headline: z.string(),
  attention: z.array(z.string()),
  next: z.array(z.string()),
});

export const istisnaBaglam = defineProcedure({
  ...ISTISNA_READ,
  name: 'istisna.baglam',
  description:
    'İstisna kayıtlarının bağlanabileceği projeleri ve teşvik belgelerini, damga vergisi istisnasının dayanaklarını verir.',
  input: z.object(companyInput),
  output: z.object({
    projects: z.array(
      z.object({
        id: z.string(),
        code: z.string(),
        title: z.string(),
        phase: z.string(),
        accepted: z.boolean(),
        workplaceKind: nullableText,
        workplaceName: nullableText,
      }),
    ),
    certificates: z.array(
      z.object({
        /** What has ended new purchases under it, and when. */
        ended: nullableText,
        id: z.string(),
        certificateNo: z.string(),
        subject: nullableText,
        status: z.string(),
        startDate: nullableText,
        endDate: nullableText,
        machines: z.array(
          z.object({
            id: z.string(),
            description: z.string(),
            origin: z.string(),
            gtip: nullableText,
            amountMinor: z.int(),
            currency: z.string(),
            invoiceDate: nullableText,
          }),
        ),
      }),
    ),
    damgaBases: z.array(
      z.object({
        basis: z.enum(DAMGA_EXEMPTION_BASES),
        label: z.string(),
        text: z.string(),
        docs: z.array(z.string()),
        coversFee: z.boolean(),
        conditions: z.array(z.object({ key: z.string(), label: z.string() })),
      }),
    ),
  }),
});
export type IstisnaContext = z.output<typeof istisnaBaglam.output>;

/**
 * One procedure serves each target in ISTISNA_TARGETS; a target outside that list is not offered
 * by the input built from it.
 */
export const istisnaDurumDegistir = defineProcedure({
  ...ISTISNA_WRITE,
  name: 'istisna.durumDegistir',
  description: 'İstisna kaydını gerekçesiyle arşive alır ya da yeniden etkinleştirir.',
  input: statusInput(ISTISNA_TARGETS),
  output: savedRecordSchema,
});

export const istisnaContracts = [istisnaBaglam, istisnaDurumDegistir] as const;
