/*
 * Keeps the workplaces and employees that incentives are evaluated for: single saves, the
 * workplace list and the bulk import of employees. A save first settles where the record belongs
 * and whether it may be created or updated, then writes with history and leaves an audit entry.
 * The company of an employee is taken from the workplace, not from the input. Workplace averages
 * are stored as a whole list, and the ones standing in the current month are derived from it on
 * saving and again on listing.
 */
import type {
  sgkCalisanKaydet,
  sgkCalisanTopluAktar,
  sgkIsyeriKaydet,
  sgkIsyerleri,
} from '#shared/contracts/bordro/sgk-kayitlar.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { monthOf } from '#shared/dates/months.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { sgkEmployees, sgkWorkplaces } from '../../db/schema/index.ts';
import {
  findSgkEmployeeByCode,
  listSgkEmployees,
  listSgkWorkplaces,
} from '../../db/stores/bordro/sgk-staff.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { assertCanCreate, auditRecord, changeStatus, requireActiveCompany } from '../../router/guards.ts';
import { inUse, ownEmployee, ownWorkplace } from './access.ts';
import { averagesOf, standingAverages, typedAverages } from './averages.ts';

/** A record that is named for an update must lie where the input says, and come with the version that was read. */
function assertUpdatable(belongs: boolean, subject: string, version: number | undefined): void {
  // The place is tested before the version, so a record that lies elsewhere is reported as not
  // found even when the version is missing too.
  if (!belongs) throw new ZvError('BULUNAMADI', bulunamadiIletisi(subject));
  if (version === undefined) throw fieldError('version', 'Güncelleme için kaydın sürümü gereklidir.');
}

export function saveWorkplace(input: InputOf<typeof sgkIsyeriKaydet>, ctx: HandlerContext) {
  const { companyId, id, version } = input;
  requireActiveCompany(ctx, companyId);
  const before = id ? ownWorkplace(ctx, id) : null;
  // An update can't move a workplace to another company: a differing companyId ends as not found.
  if (before) assertUpdatable(before.companyId === companyId, 'İşyeri kaydı', version);
  else assertCanCreate(ctx);
  const month = monthOf(todayOf(ctx));
  // The typed averages are merged into those already kept, or into an empty list for a new
  // workplace.
  const averages = typedAverages(before ? averagesOf(ctx.db, before) : [], input, month);
  // averagesMonth serves typedAverages only and is kept out of the saved values. The row gets the
  // averages standing this month as columns and the full list as JSON.
  const { averagesMonth: _, ...values } = input;
  const row = saveWithHistory(
    sgkWorkplaces,
    { ...values, ...standingAverages(averages, month), averagesJson: JSON.stringify(averages) },
    ctx.repo,
    before ? 'İşyeri güncellendi' : 'İşyeri eklendi',
  );
  auditRecord(ctx, {
    table: 'sgk_workplaces',
    id: row.id,
    companyId,
    before: before && { name: before.name, manufacturing: before.manufacturing },
    after: { name: row.name, manufacturing: row.manufacturing, hazardClass: row.hazardClass },
  });
  return row;
}

/** A previous year's average stands until the year is over. */
export function listWorkplaces(
  { companyId, includeArchived }: InputOf<typeof sgkIsyerleri>,
  ctx: HandlerContext,
) {
  const month = monthOf(todayOf(ctx));
  // The derived averages are spread last, so they replace the stored columns, which were worked
  // out for the month of the last save.
  return listSgkWorkplaces(ctx.db, companyId, includeArchived).map((row) => ({
    ...row,
    ...standingAverages(averagesOf(ctx.db, row), month),
  }));
}

/** The company of a workplace that still takes employees. */
function hiringCompany(ctx: HandlerContext, workplaceId: string): string {
  const { status, companyId } = inUse(ctx, ownWorkplace(ctx, workplaceId));
  if (status !== 'aktif') throw fieldError('workplaceId', 'Arşivdeki işyerine çalışan eklenemez.');
  return companyId;
}

export function saveEmployee(input: InputOf<typeof sgkCalisanKaydet>, ctx: HandlerContext) {
  const { workplaceId, id, version, code } = input;
  // Runs for updates as well, so an employee of an archived workplace can't be edited here.
  const companyId = hiringCompany(ctx, workplaceId);
  const holder = findSgkEmployeeByCode(ctx.db, workplaceId, code);
  // An employee may keep his own code on an update, since the holder is then himself. For a new
  // one id is undefined, so any holder found blocks the save.
  if (holder && holder.id !== id)
    throw fieldError('code', `Bu işyerinde ${code} kodlu bir çalışan zaten var.`);
  if (id) assertUpdatable(ownEmployee(ctx, id).workplaceId === workplaceId, 'Çalışan kaydı', version);
  else assertCanCreate(ctx);
  const row = saveWithHistory(
    sgkEmployees,
    { ...input, companyId },
    ctx.repo,
    id ? 'Çalışan güncellendi' : 'Çalışan eklendi',
  );
  auditRecord(ctx, { table: 'sgk_employees', id: row.id, companyId, after: { workplaceId, code } });
  return row;
}

export function importEmployees(
  { workplaceId, rows }: InputOf<typeof sgkCalisanTopluAktar>,
  ctx: HandlerContext,
) {
  assertCanCreate(ctx);
  const companyId = hiringCompany(ctx, workplaceId);
  // Archived employees are included, because a row may describe an old record. The map is kept
  // current in the loop, so a later row with the same code meets what an earlier one did.
  const known = Map.groupBy(listSgkEmployees(ctx.db, workplaceId, true), ({ code }) => code);
  const skippedCodes: string[] = [];
  const returnedCodes: string[] = [];
  let [added, left] = [0, 0];
  for (const row of rows) {
    const { code, hireDate, exitDate } = row;
    const held = known.get(code) ?? [];
    // An archived employee's code may be somebody's who was hired since.
    const active = held.find(({ status }) => status === 'aktif');
    // Somebody who comes back is hired anew: the days before stay those of his old record.
    const isBack = active?.exitDate && hireDate && hireDate > active.exitDate;
    // A return archives the old record, which takes the delete permission. Without it the code is
    // only reported and nothing is written for the row. With an exit on 2024-03-31, a hire on
    // 2024-06-01 is a return, but one on 2024-03-31 is not.
    if (isBack && !ctx.hasPermission('delete')) {
      returnedCodes.push(code);
      continue;
    }
    if (isBack)
      changeStatus(
        ctx,
        sgkEmployees,
        active,
        { version: active.version, status: 'arsiv', reason: 'Yeniden işe alındı' },
        ['aktif'],
      );
    // Without an active holder, an archived record matches by the same hire date. If the row has
    // no hire date, it matches by an exit date that is equal or still open on the record. A row
    // with neither date matches no archived record and is added as new.
    const before = isBack
      ? undefined
      : (active ??
        held.find((employee) =>
          hireDate
            ? employee.hireDate === hireDate
            : exitDate && (employee.exitDate ?? exitDate) === exitDate,
        ));
    if (!before) {
      const values = { ...row, companyId, workplaceId };
      // After a return the old record leaves the map, so later rows see the new one as the active
      // holder of the code.
      known.set(code, [
        ...held.filter((employee) => employee !== active),
        saveWithHistory(sgkEmployees, values, ctx.repo, 'Çalışan toplu aktarımla eklendi'),
      ]);
      added++;
    } else if (exitDate && exitDate !== before.exitDate && exitDate >= (before.hireDate ?? exitDate)) {
      // Only the exit date is taken from the row; its other fields don't touch a known employee.
      // An exit before the recorded hire is skipped: hired 2024-02-01, an exit on 2024-01-15
      // changes nothing. Without a recorded hire date the order isn't tested.
      const { id, version } = before;
      const saved = saveWithHistory(
        sgkEmployees,
        { id, version, exitDate },
        ctx.repo,
        'İşten çıkış tarihi toplu aktarımla alındı',
      );
      // The saved row carries the current version, which a further change to the same employee in
      // this import must name.
      known.set(code, [...held.filter((employee) => employee !== before), saved]);
      left++;
    } else skippedCodes.push(code);
  }
  // One entry stands for the whole import. Two skipped codes and one returned code are logged as 3
  // skipped, while the result lists them apart.
  auditRecord(ctx, {
    table: 'sgk_employees',
    id: workplaceId,
    companyId,
    action: 'import',
    after: { workplaceId, added, left, skipped: skippedCodes.length + returnedCodes.length },
  });
  return { added, left, skippedCodes, returnedCodes };
}
