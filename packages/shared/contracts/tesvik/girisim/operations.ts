/*
 * Brings the startup contracts together: it defines the combined view of deals, badges and share
 * grants, the shared archive call, and the list of all procedures in this group. Record schemas
 * come from the modules that define the saves, so the view returns records in the same shape as a
 * save does. Around each record the view places calculated results and issues, which are not part
 * of the record.
 */
import { z } from 'zod';
import { GIRIS_BADGE_STATES } from '../../../tesvik/girisim/badge.ts';
import { GIRIS_TARGETS } from '../../../tesvik/girisim/targets.ts';
import { figureDtoSchema } from '../../../wire/figure-dto.ts';
import { defineProcedure } from '../../define.ts';
import { nullableText } from '../../fields.ts';
import { SUPPORT_WRITE, scopeInput, statusInput } from '../records.ts';
import {
  girisBadgeSchema,
  girisDealSchema,
  girisFinansmanKaydet,
  girisPayKaydet,
  girisRozetKaydet,
  girisShareSchema,
} from './financing.ts';
import {
  girisFikriHakKaydet,
  girisFikriHaklar,
  girisIpGelirKaydet,
  girisIpGorevKaydet,
} from './intellectual-property.ts';
import { girisYatirimKaydet, girisYukumluluk, girisYukumlulukKaydet } from './obligations.ts';
import { girisViewSchema, issuesSchema, projectChoicesSchema, TESVIK_READ, textsSchema } from './view.ts';

/**
 * Null says that a figure does not apply or is not there, which a screen must not show as zero.
 */
const optionalFigure = figureDtoSchema.nullable();

/**
 * A deal's whole deduction may be null, and a deduction that is present may still lack its tax
 * effect, so both need a check. For shares, the repaid and sale figures are nullable, while value,
 * exempt and taxable parts are always present as figures.
 */
export const girisGirisimler = defineProcedure({
  ...TESVIK_READ,
  name: 'giris.girisimler',
  description:
    'Finansman ve yatırımcı kayıtlarını indirimleriyle, teknogirişim rozetlerini ve çalışanlara verilen payları bugünkü değerlendirmeleriyle verir.',
  input: scopeInput,
  output: girisViewSchema.extend({
    deals: z.array(
      z.object({
        deal: girisDealSchema,
        deduction: z
          .object({ deduction: figureDtoSchema, taxEffect: optionalFigure, steps: textsSchema })
          .nullable(),
        issues: issuesSchema,
      }),
    ),
    badges: z.array(
      z.object({
        badge: girisBadgeSchema,
        state: z.enum(GIRIS_BADGE_STATES),
        validityEnd: nullableText,
        validityDerived: z.boolean(),
        changeDueOn: nullableText,
        issues: issuesSchema,
      }),
    ),
    shares: z.array(
      z.object({
        share: girisShareSchema,
        valuePerShare: figureDtoSchema,
        exempt: figureDtoSchema,
        taxable: figureDtoSchema,
        repaidShare: optionalFigure,
        repaidTax: optionalFigure,
        saleGain: optionalFigure,
        steps: textsSchema,
        issues: issuesSchema,
      }),
    ),
    projects: projectChoicesSchema,
  }),
});
export type GirisimlerView = z.output<typeof girisGirisimler.output>;

/**
 * One call archives or restores every record kind listed in GIRIS_TARGETS. It returns no record,
 * so the caller has to read the view again to see the change.
 */
export const girisDurumDegistir = defineProcedure({
  ...SUPPORT_WRITE,
  name: 'giris.durumDegistir',
  description: 'Girişim ya da fikrî hak kaydını gerekçesiyle arşive alır ya da yeniden etkinleştirir.',
  input: statusInput(GIRIS_TARGETS),
  output: z.object({ ok: z.literal(true) }),
});

/**
 * Contracts defined in the sibling modules join the group only through this list, so a new one
 * must be imported and added here. as const keeps the separate type of each.
 */
export const girisContracts = [
  girisGirisimler,
  girisYukumluluk,
  girisFikriHaklar,
  girisFinansmanKaydet,
  girisRozetKaydet,
  girisPayKaydet,
  girisYukumlulukKaydet,
  girisYatirimKaydet,
  girisFikriHakKaydet,
  girisIpGelirKaydet,
  girisIpGorevKaydet,
  girisDurumDegistir,
] as const;
