// The records to which supports and projects refer: each must be there, in use and of the same family.
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi } from '#shared/errors/zv-error.ts';
import { findById } from '../../db/history/save.ts';
import {
  destekCalls,
  destekParties,
  destekPrograms,
  destekProgramVersions,
  destekProjects,
  destekWorkPackages,
  destekWorkplaces,
} from '../../db/schema/index.ts';
import type { DestekProjectRow } from '../../db/stores/tesvik/destek/projects.ts';
import type { HandlerContext } from '../../router/context.ts';
import { openParent } from '../../router/records.ts';

type Reader = Pick<HandlerContext, 'db'>;

const FROM_LIST = 'Listeden geçerli bir kayıt seçin.';

/** The company's active project that a form names; the one that it named before (`kept`) may be archived. */
export const openProject = (
  ctx: Reader,
  companyId: string,
  projectId: string,
  kept?: string | null,
): DestekProjectRow =>
  openParent(
    ctx,
    destekProjects,
    { id: projectId, companyId, kept },
    {
      field: 'projectId',
      noun: 'Proje',
      archived: 'Arşivdeki proje seçilemez. Önce projeyi yeniden etkinleştirin.',
    },
  );

const CHILDREN = {
  workplace: { label: 'İşyeri', table: destekWorkplaces },
  package: { label: 'İş paketi', table: destekWorkPackages },
  party: { label: 'Taraf', table: destekParties },
} as const;

/**
 * A workplace is the company's; a package and a party are the project's, when one is named. What the record names
 * already stays (`kept`): a partner may have left since.
 */
export function checkChild(
  ctx: Reader,
  companyId: string,
  projectId: string | null,
  id: string | null,
  kind: keyof typeof CHILDREN,
  field: string,
  kept: string | null = null,
): void {
  if (id === null || id === kept) return;
  const { label, table } = CHILDREN[kind];
  const child = findById(ctx, table, id);
  if (child?.companyId !== companyId) throw fieldError(field, `${label} kaydı bulunamadı.`);
  if (child.status !== 'aktif')
    throw fieldError(field, `Arşivdeki ${label.toLocaleLowerCase('tr')} seçilemez.`);
  if (projectId && 'projectId' in child && child.projectId !== projectId)
    throw fieldError(field, `${label} kaydı bu projeye ait değil.`);
}

export interface CatalogRefs {
  programId: string | null;
  versionId: string | null;
  callId: string | null;
}

/** Archived entries pass: an old commitment still runs under them. */
export function checkCatalogRefs({ db }: Reader, { programId, versionId, callId }: CatalogRefs): void {
  if (programId && !findById({ db }, destekPrograms, programId))
    throw fieldError('programId', bulunamadiIletisi('Program katalogda', FROM_LIST));
  if (versionId) {
    const version = findById({ db }, destekProgramVersions, versionId);
    if (!version) throw fieldError('versionId', bulunamadiIletisi('Program sürümü', FROM_LIST));
    if (programId && version.programId !== programId)
      throw fieldError('versionId', 'Seçilen sürüm seçilen programa ait değil.');
  }
  if (callId) {
    const call = findById({ db }, destekCalls, callId);
    if (!call) throw fieldError('callId', bulunamadiIletisi('Çağrı', FROM_LIST));
    if (programId && call.programId !== programId)
      throw fieldError('callId', 'Seçilen çağrı seçilen programa ait değil.');
  }
}
