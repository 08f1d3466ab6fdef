/*
 * Declares two read procedures that each take a run id and return a view of that run: its tax
 * inspection indicators, or a first-digit comparison of its trial balance amounts. Both outputs
 * embed the shared run schema, so a screen can show its heading without a second call. The view
 * types are derived from the outputs and follow any change to them.
 */
import { z } from 'zod';
import { BENFORD_CONFORMITIES } from '../../uyum/benford.ts';
import { RAW_ORDER } from '../../uyum/tax-risk/definitions.ts';
import { figureDtoSchema, sourceRefDtoSchema } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText } from '../fields.ts';
import { READING_UYUM, uyumRunSchema } from './run.ts';

/**
 * Schema methods such as max return a new schema, so text.max(20) below leaves the other uses of
 * this constant unlimited.
 */
const text = z.string();
/**
 * Serves both as the value of an item and as the key of counts, which keeps the two lists of
 * levels identical.
 */
const level = z.enum(['yuksek', 'orta', 'dusuk', 'hesaplanamadi']);

/**
 * A record keyed by an enum needs each key. With two items at 'yuksek' and one at 'orta', counts
 * must still hold 'dusuk' and 'hesaplanamadi' as 0; leaving them out fails validation. Each item
 * carries level and rawLevel from separate enums, so one must not be assigned to the other.
 */
export const uyumVergiRiski = defineProcedure({
  name: 'uyum.vergiRiski',
  description:
    'Bir çalıştırmanın vergi inceleme göstergelerini kanıtı, yapılacakları ve hazırlanacak belgeleriyle verir.',
  input: z.object({ runId: idSchema }),
  output: z.object({
    run: uyumRunSchema,
    items: z.array(
      z.object({
        id: text,
        code: text,
        name: text,
        level,
        rawLevel: z.enum(RAW_ORDER),
        value: figureDtoSchema,
        valueText: text,
        thresholdText: text,
        basis: text,
        recommendation: text,
        message: text,
        evidence: z.array(sourceRefDtoSchema),
        treatmentSteps: z.array(text),
        documents: z.array(text),
      }),
    ),
    counts: z.record(level, z.int()),
    sources: z.array(z.object({ title: text, url: text })),
    disclaimers: z.array(text),
  }),
  ...READING_UYUM,
});
export type VergiRiskiView = z.output<(typeof uyumVergiRiski)['output']>;

/**
 * The input basis is free text that becomes 'otomatik' when omitted, whereas the output basis is
 * one of two fixed values; requestedBasis is kept apart from it for that reason. Shares,
 * deviations and limits travel as text, so compare or add them only after converting; counts and
 * digits are whole numbers.
 */
export const uyumBenford = defineProcedure({
  name: 'uyum.benford',
  description:
    'Mizan tutarlarının ilk hanelerini Benford dağılımıyla karşılaştırır. Düzenleme yetkisi olan kullanıcıda, dönemin son çalıştırmasının sonucunu bulgu olarak kaydeder.',
  /** A basis other than "toplam" and "bakiye" leaves the choice to the program. */
  input: z.object({ runId: idSchema, basis: text.max(20).default('otomatik') }),
  output: z.object({
    run: uyumRunSchema,
    requestedBasis: text,
    basis: z.enum(['toplam', 'bakiye']),
    basisNote: text,
    conformity: z.enum(BENFORD_CONFORMITIES),
    conformityLabel: text,
    sampleSize: z.int(),
    excludedCount: z.int(),
    minSample: z.int(),
    digits: z.array(
      z.object({
        digit: z.int(),
        count: z.int(),
        observed: text,
        expected: text,
        deviation: text,
        z: text,
        significant: z.boolean(),
      }),
    ),
    mad: nullableText,
    chiSquare: nullableText,
    chiSignificant: z.boolean(),
    excessDigits: z.array(z.int()),
    examples: z.array(
      z.object({ digit: z.int(), items: z.array(z.object({ id: text, label: text, amount: text })) }),
    ),
    limits: z.object({ yakin: text, kabul: text, sinirda: text, chiCritical: text }),
    message: text,
    figure: figureDtoSchema,
    packVersion: text,
  }),
  ...READING_UYUM,
});
export type BenfordView = z.output<(typeof uyumBenford)['output']>;
