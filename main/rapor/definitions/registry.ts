import { MODULE_LABELS, type ModuleId } from '#shared/access/modules.ts';
import { PERMISSION_LABELS, type Permission } from '#shared/access/permissions.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { ReportDocument } from '#shared/rapor/document.ts';
import { REPORT_FORMATS, type ReportFormat } from '#shared/rapor/formats.ts';
import { type ReportParamSpec, type ReportParams, YORUM_PARAM } from '#shared/rapor/params.ts';
import type { Db } from '../../db/connection.ts';
import { type HandlerContext, holdsPermission } from '../../router/context.ts';
import type { ReportBuildContext } from './build-context.ts';
import type { RecordChoices } from './record-choices.ts';

export interface ReportDefinition {
  code: string;
  moduleId: ModuleId;
  /** Its name in lists; the document has a title of its own. */
  title: string;
  description: string;
  permission: Permission;
  requires?: readonly Permission[];
  /** All of them when absent. */
  formats?: readonly ReportFormat[];
  /** `offerReports` adds the one that leaves out the program's comments. */
  params?: readonly ReportParamSpec[];
  /** For each parameter that names a saved record, the ones to choose from. */
  choices?: Readonly<Record<string, RecordChoices>>;
  /** It goes to someone outside the company, so no evaluation opens it. */
  isLetter?: boolean;
  /** Why nobody should be sent it any more, though it can still be looked at: a schedule goes on by itself. */
  outlived?(params: ReportParams, db: Db): Promise<string | null>;
  /** The analysis run behind the saved record that its parameters name, whichever run was chosen beside it. */
  runOfRecord?(params: ReportParams, db: Db): string | null | undefined;
  /** Other modules of which it tells, each as far as it is open to whoever produces the report. */
  gathers?: readonly ModuleId[];
  /** Its amounts come from records that are corrected later: a saved one says when it would print others for its day. */
  restsOnRecords?: boolean | undefined;
  /** It tells of every company that its producer sees, also where its parameters name one. */
  spansCompanies?: boolean;
  /** Whether its data is open to the user, where module and permissions don't decide alone. */
  isOpenTo?(asker: Pick<HandlerContext, 'db' | 'user'>): boolean;
  build(params: ReportParams, ctx: ReportBuildContext): ReportDocument | Promise<ReportDocument>;
}

const CODE_PATTERN = /^[a-z0-9][a-z0-9.-]*$/;

export class ReportRegistry {
  readonly #definitions = new Map<string, ReportDefinition>();

  register(definition: ReportDefinition): void {
    const { code } = definition;
    if (!CODE_PATTERN.test(code))
      throw new Error(`Rapor kodu geçersiz: "${code}". Küçük harf, rakam, nokta ve tire kullanın.`);
    if (this.has(code)) throw new Error(`Rapor iki kez kaydedildi: ${code}`);
    this.#definitions.set(code, definition);
  }

  has(code: string): boolean {
    return this.#definitions.has(code);
  }

  get(code: string): ReportDefinition | undefined {
    return this.#definitions.get(code);
  }

  /** In the order of their registration. */
  list(): ReportDefinition[] {
    return [...this.#definitions.values()];
  }
}

export const reportRegistry = new ReportRegistry();

export const reportNotFound = () =>
  new ZvError('BULUNAMADI', 'Rapor bulunamadı. Raporu sağlayan modül kaldırılmış olabilir.');

export function requireReport(code: string): ReportDefinition {
  const definition = reportRegistry.get(code);
  if (!definition) throw reportNotFound();
  return definition;
}

/**
 * How a service names its reports. One process may register its services more than once, so a definition
 * holds on to nothing of one core: what it reads comes through its build context.
 */
export function offerReports(...definitions: ReportDefinition[]): void {
  for (const definition of definitions)
    if (!reportRegistry.has(definition.code)) reportRegistry.register(withCommentsParam(definition));
}

/** Whatever opens with the program's evaluation can be had without it. */
const withCommentsParam = (definition: ReportDefinition): ReportDefinition =>
  definition.isLetter ? definition : { ...definition, params: [...(definition.params ?? []), YORUM_PARAM] };

/** Why the user may not produce the report. A module that is switched off holds for the owner too. */
export function reportLockedReason(
  { moduleId, permission, requires = [] }: ReportDefinition,
  user: SessionUser,
): string | null {
  if (!user.modules.includes(moduleId))
    return `Bu rapor için ${MODULE_LABELS[moduleId]} modülünün açık olması gerekir.`;
  const lacking = [permission, ...requires].find((needed) => !holdsPermission(user, needed));
  return lacking ? `Bu rapor için '${PERMISSION_LABELS[lacking]}' yetkisi gerekir.` : null;
}

export const reportFormats = ({ formats }: ReportDefinition): readonly ReportFormat[] =>
  formats ?? REPORT_FORMATS;
