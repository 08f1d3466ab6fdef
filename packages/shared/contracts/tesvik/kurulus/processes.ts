/*
 * Sets out the contract for following a company's founding or restructuring process, from the
 * wizard's answers to its end. Starting a process opens its steps and its questions about
 * continuing incentives; the detail view returns their ids and versions, which later saves send
 * back. Ordinary edits and phase changes that need a reason are separate procedures. Two of the
 * saves also check fields against each other, so that an answer cannot be stored without the
 * support it needs.
 */
import { z } from 'zod';
import {
  KURULUS_DEVAM_ANSWERS,
  KURULUS_KINDS,
  KURULUS_PHASES,
  KURULUS_RUNNING_PHASES,
  KURULUS_STEP_STATES,
} from '../../../tesvik/kurulus/vocabulary.ts';
import { nullableMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import {
  idSchema,
  nullableText,
  optionalDate,
  optionalText,
  reasonSchema,
  recordMetaSchema,
  versionSchema,
} from '../../fields.ts';
import { issueAt } from '../../rules/issue-at.ts';
import { scopeInput } from '../records.ts';

const READ = { permission: 'read', module: 'tesvik' } as const;
/**
 * The defaults for changes. kurulusBaslat replaces the permission, which works because its own key
 * comes after the spread.
 */
const WRITE = {
  permission: 'edit',
  module: 'tesvik',
  audit: true,
  periodExempt: 'Kuruluş sürecinin takip kaydıdır; muhasebe tutarını değiştirmez.',
} as const;

const statusSchema = z.enum(['aktif', 'arsiv']);
const phaseSchema = z.enum(KURULUS_PHASES);
const texts = z.array(z.string());

/**
 * Common base of processes, steps and questions. Each carries its own status and note, so
 * archiving and remarks have the same shape at each level.
 */
const stored = recordMetaSchema.extend({
  id: z.string(),
  companyId: z.string(),
  status: statusSchema,
  note: nullableText,
});
/**
 * Answers are a free map of strings on reading. The limits on key and value length apply when a
 * process is started, not here.
 */
export const kurulusProcessSchema = stored.extend({
  kind: z.enum(KURULUS_KINDS),
  phase: phaseSchema,
  title: z.string(),
  answers: z.record(z.string(), z.string()),
});
export const kurulusStepSchema = stored.extend({
  stepKey: z.string(),
  area: z.string(),
  title: z.string(),
  state: z.enum(KURULUS_STEP_STATES),
  doneOn: nullableText,
  evidenceRef: nullableText,
});
/**
 * carriedMinor keeps null apart from 0: no amount stated is not the same as an amount of nothing.
 */
export const kurulusDevamSchema = stored.extend({
  questionKey: z.string(),
  answer: z.enum(KURULUS_DEVAM_ANSWERS),
  authorityRef: nullableText,
  newDocRef: nullableText,
  carriedMinor: z.int().nullable(),
});

/**
 * Used for a whole process and again for each area. The schema asks only for whole numbers; that
 * closed and open add up to total is left to the code that fills them.
 */
const counts = { total: z.int(), closed: z.int(), open: z.int() };

const processFrame = {
  process: kurulusProcessSchema,
  companyName: z.string(),
  kindLabel: z.string(),
  phaseLabel: z.string(),
  headline: z.string(),
};

export const kurulusSurecler = defineProcedure({
  ...READ,
  name: 'kurulus.surecler',
  description: 'Kuruluş ve yapılandırma süreçlerini açık adımları ve teşvik devamı sorularıyla verir.',
  input: scopeInput,
  output: z.object({
    headline: z.string(),
    attention: texts,
    next: texts,
    processes: z.array(z.object({ ...processFrame, ...counts, devamOpen: z.int() })),
    disclaimer: z.string(),
  }),
});
export type KurulusSureclerView = z.output<typeof kurulusSurecler.output>;

/**
 * canComplete and blockers belong together: the flag is for the button, the texts tell the user
 * why it is off. Each step and question keeps its stored form under `record`, where the id and
 * version for the next save are found.
 */
export const kurulusDetay = defineProcedure({
  ...READ,
  name: 'kurulus.detay',
  description: 'Bir sürecin adımlarını, teşvik devamı sorularını ve tamamlanmasını önleyenleri verir.',
  input: z.object({ companyId: idSchema, id: idSchema }),
  output: z.object({
    ...processFrame,
    attention: texts,
    next: texts,
    canComplete: z.boolean(),
    blockers: texts,
    areas: z.array(z.object({ area: z.string(), title: z.string(), ...counts })),
    steps: z.array(
      z.object({
        record: kurulusStepSchema,
        areaTitle: z.string(),
        detail: z.string(),
        evidenceHint: z.string(),
        verdict: z.string(),
        verdictLabel: z.string(),
      }),
    ),
    devam: z.array(
      z.object({
        record: kurulusDevamSchema,
        title: z.string(),
        question: z.string(),
        route: z.string(),
        carriesAmount: z.boolean(),
        answerLabel: z.string(),
        verdict: z.string(),
        verdictLabel: z.string(),
        message: z.string(),
      }),
    ),
    /** What the wizard was told, as the user reads it. */
    answers: z.array(z.object({ label: z.string(), value: z.string() })),
    disclaimer: z.string(),
  }),
});
export type KurulusDetayView = z.output<typeof kurulusDetay.output>;

/**
 * Returns just the id; the opened steps and questions are read afterwards through kurulusDetay. A
 * key of the answers may have 60 characters and a value 500, and one longer entry rejects the
 * whole start.
 */
export const kurulusBaslat = defineProcedure({
  ...WRITE,
  permission: 'create',
  name: 'kurulus.baslat',
  description:
    'Sihirbazın yanıtlarından bir süreç başlatır; kontrol adımlarını ve teşvik devamı sorularını açar.',
  input: z.object({
    companyId: idSchema,
    kind: z.enum(KURULUS_KINDS),
    answers: z.record(z.string().max(60), z.string().max(500)),
  }),
  output: z.object({ id: z.string() }),
  auditFields: ['companyId', 'kind'],
});

/**
 * Base of the five changes that follow the start. The version tells which state of the record the
 * caller was looking at, so take it from the latest read and not from an older copy.
 */
const edited = z.object({ companyId: idSchema, id: idSchema, version: versionSchema });

/**
 * The phase is limited to the running ones. Completing or giving up a process goes through
 * kurulusAsamaDegistir, which demands a reason; widening the list here would open a way round
 * that.
 */
export const kurulusSurecKaydet = defineProcedure({
  ...WRITE,
  name: 'kurulus.surecKaydet',
  description: 'Süren sürecin adını, aşamasını ve notunu düzeltir.',
  input: edited.extend({
    title: z.string().trim().min(1, 'Sürecin adını yazın.').max(200, 'En fazla 200 karakter yazılabilir.'),
    phase: z.enum(KURULUS_RUNNING_PHASES),
    note: optionalText(1000),
  }),
  output: kurulusProcessSchema,
});

/**
 * Accepts each phase, running ones included, since reopening also passes here. Whether open steps
 * forbid completion depends on stored steps, so this schema cannot decide it.
 */
export const kurulusAsamaDegistir = defineProcedure({
  ...WRITE,
  name: 'kurulus.asamaDegistir',
  description:
    'Süreci tamamlar, süreçten vazgeçer ya da onu yeniden açar. Açık adımı olan süreç tamamlanamaz.',
  input: edited.extend({ phase: phaseSchema, reason: reasonSchema }),
  output: kurulusProcessSchema,
});

export const kurulusAdimKaydet = defineProcedure({
  ...WRITE,
  name: 'kurulus.adimKaydet',
  description: 'Bir kontrol adımının durumunu ve dayanak belgesini kaydeder.',
  input: edited
    .extend({
      state: z.enum(KURULUS_STEP_STATES),
      doneOn: optionalDate,
      evidenceRef: optionalText(300),
      note: optionalText(1000),
    })
    .superRefine(({ state, evidenceRef, note }, issues) => {
      // A finished step needs evidence: `tamam` with an empty evidenceRef is reported at that
      // field. The date is not demanded, so doneOn may stay empty.
      if (state === 'tamam' && !evidenceRef)
        issueAt(issues, ['evidenceRef'], 'Tamam için dayanak belgenin adını ya da numarasını yazın.');
      // Here the note holds the reason for leaving the step out, so it stops being optional.
      // Evidence is not asked for in this state.
      if (state === 'uygulanmaz' && !note) issueAt(issues, ['note'], 'Uygulanmaz için nedenini yazın.');
    }),
  output: kurulusStepSchema,
});

export const kurulusDevamKaydet = defineProcedure({
  ...WRITE,
  name: 'kurulus.devamKaydet',
  description: 'Bir teşvikin süreçten sonra devam edip etmediğini dayanağıyla kaydeder.',
  input: edited
    .extend({
      answer: z.enum(KURULUS_DEVAM_ANSWERS),
      authorityRef: optionalText(300),
      newDocRef: optionalText(300),
      carriedMinor: nullableMinor,
      note: optionalText(1000),
    })
    .superRefine(({ answer, authorityRef, carriedMinor }, issues) => {
      // The test is for a truthy amount, so null and 0 both pass and 1500 is reported. An
      // incentive that ends may thus be saved with an explicit zero.
      if (answer === 'sona_erer' && carriedMinor)
        issueAt(issues, ['carriedMinor'], 'Devam etmeyen teşvikten tutar devretmez; tutarı silin.');
      // Only authorityRef satisfies this rule; a newDocRef on its own does not.
      if (answer === 'devam_belgeli' && !authorityRef)
        issueAt(
          issues,
          ['authorityRef'],
          'Devam eder yanıtı için kurum yazısı, izin ya da belge bilgisini yazın.',
        );
    }),
  output: kurulusDevamSchema,
});

/**
 * Changes the status and not the phase, so a process keeps the phase it had while it is in the
 * archive.
 */
export const kurulusDurumDegistir = defineProcedure({
  ...WRITE,
  name: 'kurulus.durumDegistir',
  description: 'Bir süreci arşive alır ya da yeniden etkinleştirir.',
  input: edited.extend({ status: statusSchema, reason: reasonSchema }),
  output: z.object({ ok: z.literal(true) }),
});

export const kurulusContracts = [
  kurulusSurecler,
  kurulusDetay,
  kurulusBaslat,
  kurulusSurecKaydet,
  kurulusAsamaDegistir,
  kurulusAdimKaydet,
  kurulusDevamKaydet,
  kurulusDurumDegistir,
] as const;
