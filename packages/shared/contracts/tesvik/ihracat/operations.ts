/*
 * Defines the status change that archives an export record or reactivates it with a reason, and
 * gathers it with the read and save contracts of services.ts and supports.ts into the list that
 * tesvik/index.ts spreads.
 */
import { z } from 'zod';
import { IHRAC_TARGETS } from '../../../tesvik/ihracat/values.ts';
import { defineProcedure } from '../../define.ts';
import { SUPPORT_WRITE, statusInput } from '../records.ts';
import { ihracHizmet, ihracHizmetKaydet } from './services.ts';
import {
  ihracDestekKaydet,
  ihracDestekler,
  ihracKullanimKaydet,
  ihracProfilKaydet,
  ihracProfiller,
  ihracUluslararasiKaydet,
} from './supports.ts';

/**
 * The kinds of record it accepts come from IHRAC_TARGETS. Success sends no record back, just ok
 * set to true.
 */
export const ihracDurumDegistir = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'ihrac.durumDegistir',
  description:
    'Hizmet ihracatı ya da ihracat desteği kaydını gerekçesiyle arşive alır veya yeniden etkinleştirir.',
  input: statusInput(IHRAC_TARGETS),
  output: z.object({ ok: z.literal(true) }),
});

/**
 * A contract left out of this tuple does not reach tesvikOperations.
 */
export const ihracContracts = [
  ihracHizmet,
  ihracDestekler,
  ihracProfiller,
  ihracHizmetKaydet,
  ihracDestekKaydet,
  ihracKullanimKaydet,
  ihracUluslararasiKaydet,
  ihracProfilKaydet,
  ihracDurumDegistir,
] as const;
