import { dogrula } from '#shared/beyanname/records/totals.ts';
import type { beyannameKaydet, beyannameSil, Declaration } from '#shared/contracts/beyanname/beyanname.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { formatPeriod } from '#shared/sirket/periods/periods.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { karsilastirmaTetikleBeyanname } from '../../belge/comparisons.ts';
import { replaceDeclarationLines } from '../../db/stores/beyanname/declaration-lines.ts';
import { type DeclarationRow, getDeclaration } from '../../db/stores/beyanname/declarations.ts';
import {
  createDeclaration,
  setDeclarationStatus,
  updateDeclaration,
} from '../../db/stores/beyanname/filing.ts';
import { periodsOfFiscalYear } from '../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../router/guards.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';
import { toDeclarationDto } from './view.ts';

type SaveInput = InputOf<typeof beyannameKaydet>;

const notFound = () => new ZvError('BULUNAMADI', bulunamadiIletisi('Beyanname kaydı'));

export function assertNotFiledAhead(
  ctx: HandlerContext,
  { status, filedAt }: Pick<SaveInput, 'status' | 'filedAt'>,
): void {
  if (status === 'verildi' && filedAt && filedAt > localDateIso(ctx.nowDate))
    throw fieldError('filedAt', 'Veriliş tarihi bugünden sonra olamaz.');
}

/** Every write of a user ends here. */
export function declarationWritten(
  ctx: HandlerContext,
  row: DeclarationRow,
  audit: { before?: unknown; after: unknown; reason?: string },
): Declaration {
  const { id, companyId, periodId } = row;
  auditRecord(ctx, { table: 'declarations', id, companyId, ...audit });
  karsilastirmaTetikleBeyanname(ctx, companyId, row.periodLabel);
  veriDegisti(ctx, { companyId, periodId, turler: ['beyanname'] });
  return toDeclarationDto(ctx.db, row);
}

function requireChangeable(ctx: HandlerContext, id: string, input: SaveInput, label: string) {
  if (!ctx.hasPermission('edit'))
    throw new ZvError('YETKI_YOK', "Mevcut beyanname kaydını değiştirmek için 'Düzenleme' yetkisi gerekir.", {
      permission: 'edit',
    });
  const stored = getDeclaration(ctx.db, id);
  if (stored?.companyId !== input.companyId) throw notFound();
  if (input.version === null)
    throw new ZvError('DOGRULAMA', 'Güncelleme için kaydın sürüm bilgisi gereklidir.');
  if (stored.kind !== input.kind || stored.periodLabel !== label)
    throw fieldError(
      'periodLabel',
      'Beyannamenin türü ve dönemi sonradan değiştirilemez. Yanlış girildiyse kaydı arşive alıp doğru dönemle yeniden kaydedin.',
    );
  if (stored.status === 'yerini_aldi')
    throw new ZvError(
      'DOGRULAMA',
      'Bu tahmin yerini gerçek beyannameye bıraktı; o beyannamenin kaydını değiştirin.',
    );
  return { id, version: input.version };
}

/** The fiscal year of a corporate tax return; a liquidation that begins in a year makes two of its name. */
function declaredYear(
  { db }: HandlerContext,
  { companyId, kind, periodId }: SaveInput,
  label: string,
): FiscalPeriodRow | undefined {
  const years = kind === 'kurumlar' ? periodsOfFiscalYear(db, companyId, Number(label)) : [];
  const chosen = years.length > 1 ? years.find(({ id }) => id === periodId) : years[0];
  if (years.length > 1 && !chosen)
    throw fieldError(
      'periodId',
      `${label} adını taşıyan ${years.length} hesap dönemi var (${years.map(formatPeriod).join(', ')}). Beyannamenin hangisine ait olduğunu seçin.`,
    );
  return chosen;
}

export function saveDeclaration(input: SaveInput, ctx: HandlerContext): Declaration {
  const { id, companyId, kind, source, sourceLabel, sha256, status, filedAt, note, lines } = input;
  requireActiveCompany(ctx, companyId);
  const { label: periodLabel, totals } = dogrula(kind, input.periodLabel, input.totals);
  assertNotFiledAhead(ctx, input);
  const values = { source, sourceLabel, sha256, status, filedAt, note, totalsJson: canonicalJson(totals) };
  const before = id ? getDeclaration(ctx.db, id) : undefined;
  const { row, superseded } = id
    ? updateDeclaration(
        ctx.repo,
        { ...requireChangeable(ctx, id, input, periodLabel), ...values },
        'Beyanname kaydı güncellendi',
      )
    : createDeclaration(
        ctx.repo,
        { companyId, periodId: declaredYear(ctx, input, periodLabel)?.id, kind, periodLabel, ...values },
        'Beyanname kaydı elle/dosyadan girildi',
      );
  // The lines of an estimate or a calculation repeat its own amounts.
  const isOther = before && (before.source === 'turetilmis' || before.totalsJson !== values.totalsJson);
  const newLines = lines ?? (isOther ? [] : null);
  if (newLines) replaceDeclarationLines(ctx.repo, row.id, newLines, 'Beyanname satırları yenilendi');
  return declarationWritten(ctx, row, {
    after: { kind, periodLabel, source, status, filedAt, totals, superseded: superseded?.id ?? null },
  });
}

export function changeDeclarationStatus(
  { id, version, status, reason }: InputOf<typeof beyannameSil>,
  ctx: HandlerContext,
): Declaration {
  const stored = getDeclaration(ctx.db, id);
  if (!stored) throw notFound();
  const { companyId } = stored;
  ctx.assertCompanyAccess(companyId);
  if (status === 'arsiv') {
    if (!ctx.hasPermission('delete'))
      throw new ZvError('YETKI_YOK', "Kaydı arşive almak için 'Arşivleme ve silme' yetkisi gerekir.", {
        permission: 'delete',
      });
  } else {
    requireActiveCompany(ctx, companyId);
    if (stored.source === 'turetilmis')
      throw new ZvError(
        'DOGRULAMA',
        'Tahmin, verilmiş ya da taslak beyanname sayılamaz. Beyannameyi kendi tutarlarıyla kaydedin.',
      );
    assertNotFiledAhead(ctx, { status, filedAt: stored.filedAt });
  }
  const row = setDeclarationStatus(ctx.repo, id, version, status, reason);
  return declarationWritten(ctx, row, { before: { status: stored.status }, after: { status }, reason });
}
