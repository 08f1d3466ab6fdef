import { z } from 'zod';
import type { ModuleId } from '#shared/access/modules.ts';
import { DECLARATION_KINDS } from '#shared/beyanname/kinds.ts';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { AnalizRuntime } from '../../belge/uploads/runtime.ts';
import { type DatabaseHandle, type Db, withTransaction } from '../../db/connection.ts';
import { type RepoContext, systemContext } from '../../db/history/save.ts';
import type { DerivationRunRow } from '../../db/stores/beyanname/derivation-runs.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import type { Emit } from '../../router/context.ts';
import type { ChangingUser } from '../../runtime/data-changed.ts';
import type { Logger } from '../../runtime/log/logger.ts';

/** What derivation needs of the program. */
export interface DerivationBag {
  db: Db;
  handle: DatabaseHandle;
  emit: Emit;
  logger: Logger;
  clock(): Date;
  runtime(): AnalizRuntime | undefined;
}

/** Enough to tell what a node's input is. */
export interface PeriodBooks {
  db: Db;
  company: CompanyRow;
  period: FiscalPeriodRow;
}

export interface DerivationContext extends DerivationBag, PeriodBooks {
  /** For whom the node is derived; none when the program does it by itself. */
  kullanici: ChangingUser | null;
}

const detailSchema = z.object({
  kalici: z.boolean().optional(),
  kaynakGerekir: z.boolean().optional(),
  runId: z.string().nullish(),
  zatenGuncel: z.boolean().optional(),
  beyannameler: z
    .array(z.looseObject({ kind: z.enum(DECLARATION_KINDS), periodLabel: z.string() }))
    .optional(),
});
export type RunDetail = z.output<typeof detailSchema>;

export const detailOf = ({ detailJson }: DerivationRunRow): RunDetail =>
  detailSchema.catch({}).parse(parseJson(detailJson ?? ''));

export interface NodeOutput {
  durum: 'basarili' | 'basarisiz' | 'uygulanmaz';
  mesaj: string;
  neden?: string;
  /** The same input can't end otherwise. */
  kalici?: boolean;
  detay?: RunDetail;
  runId?: string | null;
  zatenGuncel?: boolean;
}

export interface DerivationNode {
  modul: ModuleId;
  /** What a user has to load before there is anything to derive. */
  kaynak: string;
  /** Why a period needs none, although it has nothing to derive from. */
  gerekmez?(period: PeriodBooks['period']): string | null;
  /** Changes with the input; null when there is none. */
  parmakIzi(books: PeriodBooks): string | null;
  uret(ctx: DerivationContext): Promise<NodeOutput>;
  /** Whether what an earlier run produced is still in place. */
  guncelMi?(ctx: DerivationContext, detail: RunDetail): boolean;
  /** Whether a run's result no longer stands although its input is the same, and nobody wanted that. */
  gittiMi?(ctx: DerivationContext, detail: RunDetail): boolean;
  /**
   * Whether what stands no longer fits what it was made from, where others make it too; `derived` tells what the
   * latest run made of today's input. By default that run's fingerprint decides.
   */
  eskidiMi?(books: PeriodBooks, derived: RunDetail | null): boolean;
  /** Takes back what was derived from an input that is gone; tells whether there was anything. */
  geriAl?(ctx: DerivationContext): boolean;
}

/** One short transaction of the program itself. */
export const writeAsSystem = <Result>(
  { db, handle, clock }: DerivationBag,
  step: (repo: RepoContext) => Result,
): Result => withTransaction(handle, () => step(systemContext(db, clock().toISOString())));

export const failureText = ({ logger }: DerivationBag, error: unknown): string =>
  kullaniciIletisi(error, 'Beklenmeyen bir hata oluştu; ayrıntı günlük dosyasındadır.', {
    gunluk: (line) => logger.error(line),
    baglam: 'Türetme kuyruğu',
  });

export const closedCompanyText = ({ name }: CompanyRow): string =>
  `Türetilemedi: dönem kapalı; ${name} kapalı olduğu için bu veri türetilmez.`;
