import { z } from 'zod';
import type { KdvRun } from '#shared/contracts/tesvik/istisna/kdv.ts';
import { MACHINE_EVENT_KINDS, MACHINE_KINDS } from '#shared/tesvik/istisna/kdv/vocabulary.ts';
import { type MachineRow, machineRow, rowsOfRun } from './machine-rows.tsx';

/** What a wizard's page asks beside the fields. */
export interface Purchase {
  certificateId: string;
  machines: readonly MachineRow[];
}

/** As a saved run holds it; empty for a new one. */
export const purchaseOf = (opened: KdvRun | null): Purchase => ({
  certificateId: opened?.certificateId ?? '',
  machines: opened ? rowsOfRun(opened) : [],
});

const storedSchema = z.object({
  certificateId: z.string(),
  machines: z.array(
    z.object({
      description: z.string(),
      kind: z.enum(MACHINE_KINDS),
      amount: z.string(),
      purchaseDate: z.string(),
      invoiceNo: z.string(),
      inList: z.boolean().nullable(),
      event: z
        .object({
          eventKind: z.enum(MACHINE_EVENT_KINDS).nullable(),
          eventDate: z.string().nullable(),
          eventNote: z.string().nullable(),
        })
        .nullable(),
    }),
  ),
});

/** As a draft holds it; null when it holds none. */
export function storedPurchase(stored: unknown): Purchase | null {
  const { data } = storedSchema.safeParse(stored);
  return data ? { ...data, machines: data.machines.map(machineRow) } : null;
}
