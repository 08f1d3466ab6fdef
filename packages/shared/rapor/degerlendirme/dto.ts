/*
 * Turns an executive summary into the plain shape that goes to the window, and holds the schema of
 * that shape. The type is inferred from the schema, so the mapper stops compiling when its result
 * no longer fits. Figures pass through toFigureDto on the way, and two fields stay behind: the
 * summary's sayim and each attention item's agirlik.
 */
import { z } from 'zod';
import { figureDtoSchema, toFigureDto } from '../../wire/figure-dto.ts';
import {
  ASSESSMENT_LEVELS,
  ASSESSMENT_STAGES,
  ATTENTION_PRIORITIES,
  type ExecutiveSummary,
} from './summary.ts';

const followUp = {
  hedef: z
    .object({
      rota: z.string(),
      parametreler: z.record(z.string(), z.string()).optional(),
      satir: z.string().optional(),
      referans: z.string().optional(),
    })
    .optional(),
  sure: z.string().optional(),
  sorumlu: z.string().optional(),
};
/**
 * Either true or absent: a false would be refused, so the mapper drops flags that aren't set.
 */
const mark = z.literal(true).optional();

/** A general evaluation as it reaches the window. */
export const executiveSummaryDtoSchema = z.object({
  kod: z.string(),
  puan: figureDtoSchema.optional(),
  puanEtiketi: z.string().optional(),
  duzey: z.enum(ASSESSMENT_LEVELS).nullable(),
  yargi: z.string(),
  dikkat: z.array(
    z.object({
      oncelik: z.enum(ATTENTION_PRIORITIES),
      metin: z.string(),
      ...followUp,
      etki: figureDtoSchema.optional(),
      zorunlu: mark,
      kullaniciAciklamasi: mark,
    }),
  ),
  yol: z.array(z.object({ adim: z.string(), ...followUp })),
  dayanak: z.array(z.string()),
  kapsam: z.string(),
  asama: z.enum(ASSESSMENT_STAGES),
  uyarilar: z.array(z.string()),
  yorumKapali: mark,
  toplamDikkat: z.int(),
});
export type ExecutiveSummaryDto = z.output<typeof executiveSummaryDtoSchema>;

/**
 * Lists are spread into new arrays because the summary's are readonly and the inferred type's are
 * not; the steps in yol remain the same objects.
 */
export const ozetDto = ({
  puan,
  yorumKapali,
  sayim: _,
  ...summary
}: ExecutiveSummary): ExecutiveSummaryDto => ({
  ...summary,
  ...(puan && { puan: toFigureDto(puan) }),
  dikkat: summary.dikkat.map(({ etki, zorunlu, kullaniciAciklamasi, agirlik: __, ...item }) => ({
    ...item,
    ...(etki && { etki: toFigureDto(etki) }),
    ...(zorunlu && { zorunlu }),
    ...(kullaniciAciklamasi && { kullaniciAciklamasi }),
  })),
  yol: [...summary.yol],
  dayanak: [...summary.dayanak],
  uyarilar: [...summary.uyarilar],
  ...(yorumKapali && { yorumKapali }),
});
