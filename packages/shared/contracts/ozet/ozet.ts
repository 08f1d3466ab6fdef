/*
 * Describes the call that gathers one analysis run's summary: a run id goes in, and a single
 * object with all sections comes out. The small schema constants at the top are reused across
 * sections, so figures, source references, screens and areas keep one shape within this contract.
 * The allowed screens, areas, severities and tones come from the summary modules, so a value added
 * there is accepted here without an edit. The schema of the stored findings is exported on its own
 * and also fills one section of the output.
 */
import { z } from 'zod';
import { SUMMARY_SCREENS } from '../../ozet/screens.ts';
import { GLANCE_TONES, GLANCE_TRENDS } from '../../ozet/summary/glance.ts';
import { ABSENT_STATES } from '../../ozet/summary/input.ts';
import { SUMMARY_AREA_CODES, SUMMARY_CATEGORIES, SUMMARY_SEVERITIES } from '../../ozet/summary/rules.ts';
import { ATTENTION_PRIORITIES } from '../../rapor/degerlendirme/summary.ts';
import { figureDtoSchema, sourceRefDtoSchema } from '../../wire/figure-dto.ts';
import { analysisRunSummarySchema } from '../analiz/analiz.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText } from '../fields.ts';

/**
 * Zod schemas are immutable, so fig.nullable() further down makes a new schema and leaves this
 * shared one refusing null.
 */
const fig = figureDtoSchema;
const sources = z.array(sourceRefDtoSchema);
const texts = z.array(z.string());
/**
 * A closed list: a value outside SUMMARY_SCREENS fails validation, whereas the route of an entry
 * in the output's sources is free text.
 */
const screen = z.enum(SUMMARY_SCREENS);
const area = z.enum(SUMMARY_AREA_CODES);

/** The stored findings that need attention. */
export const findingsAttentionSchema = z.object({
  /** The open critical and high ones. */
  sayi: z.int(),
  kritik: z.int(),
  yuksek: z.int(),
  acikToplam: z.int(),
  ilk: z.array(
    z.object({
      id: z.string(),
      title: z.string(),
      severity: z.string(),
      severityLabel: z.string(),
      sourceTypeLabel: z.string(),
      groupLabel: z.string(),
      companyName: nullableText,
      periodLabel: nullableText,
    }),
  ),
});
/**
 * Zod checks the counts one by one and not against each other. With kritik 2 and yuksek 3, whoever
 * fills the object must set sayi to 5 itself.
 */
export type FindingsAttention = z.output<typeof findingsAttentionSchema>;

/**
 * Two lists of findings travel side by side: findings holds the scored ones with their sources,
 * bulgular the stored ones. Nullable fields must be present even when they hold null; only agirlik
 * may be missing altogether. The ids in findingIds and the entries of solves are plain strings,
 * and findingCount is a separate number, so zod does not notice when they disagree with findings.
 * A gap may have no screen to send the user to, but a diagnosis that reports something missing
 * must name one.
 */
export const ozetGetir = defineProcedure({
  name: 'ozet.getir',
  description:
    'Bir çalıştırmanın genel özetini derler: göstergeler, bulgular, teşhis ve tedavi planı. Kullanıcıya kapalı modüllerin verisini okumaz. Hiçbir kaydı değiştirmez.',
  input: z.object({ runId: idSchema }),
  output: z.object({
    run: analysisRunSummarySchema,
    company: z.object({ id: z.string(), code: z.string(), name: z.string(), naceCode: nullableText }),
    previousLabel: nullableText,
    sources: z.array(
      z.object({
        key: z.string(),
        title: z.string(),
        status: z.enum(['var', 'kismi', 'eksik', 'kilitli']),
        detail: z.string(),
        route: z.string(),
      }),
    ),
    glance: z.array(
      z.object({
        code: z.string(),
        label: z.string(),
        figure: fig,
        previous: fig.nullable(),
        trend: z.enum(GLANCE_TRENDS).nullable(),
        tone: z.enum(GLANCE_TONES).nullable(),
        screen,
        note: nullableText,
      }),
    ),
    findings: z.array(
      z.object({
        id: z.string(),
        category: z.enum(SUMMARY_CATEGORIES),
        area,
        title: z.string(),
        reason: z.string(),
        severity: z.enum(SUMMARY_SEVERITIES),
        agirlik: z.enum(ATTENTION_PRIORITIES).optional(),
        confidence: z.string(),
        moneyImpact: fig.nullable(),
        score: z.string(),
        sourceLabel: z.string(),
        sources,
        figure: fig.nullable(),
        screen,
        screenParams: z.record(z.string(), z.string()).nullable(),
      }),
    ),
    findingCount: z.int(),
    diagnosis: z.array(
      z.object({
        area,
        label: z.string(),
        status: z.enum(['iyi', 'izlenmeli', 'sorunlu', 'bilgi_bekleniyor']),
        sentences: z.array(z.object({ text: z.string(), sources })),
        causes: z.array(z.object({ text: z.string(), estimated: z.boolean(), sources })),
        missing: z.object({ reason: z.string(), where: screen }).nullable(),
        note: nullableText,
        findingIds: texts,
      }),
    ),
    treatment: z.array(
      z.object({
        order: z.int(),
        code: z.string(),
        action: z.string(),
        solves: texts,
        solvesText: z.string(),
        impact: fig.nullable(),
        impactText: nullableText,
        horizon: z.int(),
        role: z.enum(['finans', 'muhasebe', 'mali_musavir', 'satis_tahsilat', 'satin_alma_stok', 'yonetim']),
        screen,
        origin: z.enum(['plan', 'bulgu']),
      }),
    ),
    quality: z.object({
      contradictions: texts,
      unverifiedParameters: nullableText,
      estimatedItems: texts,
      checks: texts,
      notes: texts,
    }),
    gaps: z.array(
      z.object({
        section: z.string(),
        label: z.string(),
        state: z.enum(ABSENT_STATES),
        reason: z.string(),
        where: screen.nullable(),
      }),
    ),
    bulgular: findingsAttentionSchema,
    disclaimer: z.string(),
    version: z.string(),
  }),
  permission: 'read',
  module: 'analiz',
});
export type CompanySummaryView = z.output<(typeof ozetGetir)['output']>;

export const ozetContracts = [ozetGetir] as const;
