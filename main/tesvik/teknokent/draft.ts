/*
 * Drafts a technopark report for one company, zone and period: tables of projects, staff,
 * revenues, expenses and intellectual property rights, with warnings on what the records lack.
 * buildDraft first settles which registrations belong to the template's zone, then gathers the
 * lines month by month, keeping those whose project was registered in that zone on their day, and
 * lastly turns them into tables of text. It is a generator that pauses after each month and once
 * before the tables, and hands over the draft as its return value.
 */
import type { Steps } from '#shared/data/steps.ts';
import { compareKeys } from '#shared/dates/compare-keys.ts';
import { daysByMonth } from '#shared/dates/months.ts';
import { holdsOn, meets, validOn } from '#shared/dates/span.ts';
import { EXPENSE_KIND_LABELS, IF_FINISHED, REVENUE_KIND_LABELS } from '#shared/tesvik/destek/projects.ts';
import { ARGE_ROLE_LABELS, isProjectWork } from '#shared/tesvik/personel/records.ts';
import {
  TGB_IP_STATUS_LABELS,
  TGB_IP_TYPE_LABELS,
  TGB_STAGE_LABELS,
  TGB_TREATMENT_LABELS,
} from '#shared/tesvik/teknokent/records.ts';
import { SCOPE_OUTCOME_LABELS, type ScopeOutcome } from '#shared/tesvik/teknokent/scope.ts';
import { tgbWindow, zoneSpan } from '#shared/tesvik/teknokent/window.ts';
import type { TgbDraft } from '#shared/tesvik/teknokent/zone-report.ts';
import { formatDate, formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor, formatNumber } from '#shared/text/display.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { tgbReportTemplates } from '../../db/schema/index.ts';
import { listDestekProjects } from '../../db/stores/tesvik/destek/projects.ts';
import {
  listArgeDayRecords,
  listArgePersonnel,
  listArgeStatusPeriods,
} from '../../db/stores/tesvik/personel/records.ts';
import {
  listTgbExpenses,
  listTgbRevenues,
  listTgbTimes,
  type TgbExpenseLine,
  type TgbRevenueLine,
  type TgbTimeLine,
} from '../../db/stores/tesvik/teknokent/lines.ts';
import {
  listTgbIpRights,
  listTgbRegistrations,
  zoneReader,
} from '../../db/stores/tesvik/teknokent/records.ts';
import type { TgbReportRow } from '../../db/stores/tesvik/teknokent/reports.ts';
import { scopeReader } from './project.ts';

type Section = TgbDraft['sections'][number];
/**
 * A value that is missing may come as null or undefined; section turns both into an empty text.
 */
type Cell = string | null | undefined;

/** A section of texts: its columns' labels, and each row's cells in that order. */
const section = (
  key: string,
  title: string,
  labels: readonly string[],
  rows: readonly (readonly Cell[])[],
): Section => ({
  key,
  title,
  columns: labels.map((label, index) => ({ key: `c${index}`, label })),
  rows: rows.map((cells) => Object.fromEntries(cells.map((cell, index) => [`c${index}`, cell ?? '']))),
});

/**
 * A null date passes through as null, which leaves its cell empty.
 */
const dateText = (date: string | null) => date && formatDateTR(date);
/**
 * The test is for null and not for truth, so an amount of 0 is still shown as money.
 */
const moneyText = (minor: number | null) => (minor === null ? null : formatMoneyMinor(minor));
const MINUTES_IN_HOUR = 60;

/** Support staff of the technoparks works for all of their projects, so its days often name none. */
function supportTimes(
  db: Db,
  companyId: string,
  days: { from: string; to: string },
): (TgbTimeLine & { workplaceId: string | null })[] {
  const companyIds = [companyId];
  // Only people on the pathway 4691 are kept, and their ids then limit both the status periods and
  // the day records.
  const people = new Map(
    listArgePersonnel(db, { companyIds }).flatMap((row) => (row.pathway === '4691' ? [[row.id, row]] : [])),
  );
  const personnelIds = [...people.keys()];
  const periods = listArgeStatusPeriods(db, { companyIds, personnelIds, statuses: ['aktif'] }).filter(
    ({ role }) => role === 'destek_personeli',
  );
  // With no active period in the support role no day could qualify, so the day records aren't
  // read.
  if (!periods.length) return [];
  return listArgeDayRecords(db, { companyIds, personnelIds, statuses: ['aktif'], ...days }).flatMap(
    ({ personnelId, projectId, category, workDate, minutes, workplaceId }) => {
      const person = people.get(personnelId);
      // The role is judged day by day: whoever changed roles within the month brings in only the
      // days of the support role.
      const isSupport = periods.some(
        (period) => period.personnelId === personnelId && validOn(period, workDate),
      );
      // A day that names a project is left out here, and so is work that doesn't count as project
      // work. What remains goes on as a line without a project.
      if (!person || !isSupport || projectId || !isProjectWork(category)) return [];
      const { personRef } = person;
      const roleText = ARGE_ROLE_LABELS.destek_personeli;
      // The workplace of the day goes before the one on the person's record. Both can be null, and
      // zonesOf then falls back on all running registrations.
      const place = workplaceId ?? person.workplaceId;
      return [{ projectId: '', personRef, roleText, workDate, minutes, workplaceId: place }];
    },
  );
}

/** How long each person worked on each project. */
const workersOf = (times: readonly TgbTimeLine[]) =>
  [...Map.groupBy(times, ({ personRef, projectId }) => `${personRef}\n${projectId}`)]
    .sort(([a], [b]) => compareKeys(a, b))
    .flatMap(([, [first, ...others]]) => {
      // Grouping makes no empty groups; the check is there to give first a definite type.
      if (!first) return [];
      const all = [first, ...others];
      // The last role in sorted order stands for the whole group, so the choice doesn't depend on
      // the order of the lines. Minutes are added up: lines of 90 and 30 become 120, which the
      // table shows as 2 hours.
      return {
        ...first,
        roleText: all
          .flatMap(({ roleText }) => roleText ?? [])
          .sort()
          .at(-1),
        minutes: all.reduce((sum, { minutes }) => sum + minutes, 0),
      };
    });

/** What the company did in the report's zone and period, for the user to upload. */
export function* buildDraft(db: Db, report: TgbReportRow): Steps<TgbDraft> {
  const { companyId, templateId, periodFrom, periodTo } = report;
  const companyIds = [companyId];
  const template = findById({ db }, tgbReportTemplates, templateId);
  // Zone names are typed by hand in the template and in the registrations, so both sides are
  // normalized before they are compared.
  const zone = normalizeForSearch(template?.zoneName ?? '');
  const registrationOf = zoneReader(db, { companyIds });
  // An archived one still tells of the days before its project moved to another zone.
  const own = listTgbRegistrations(db, { companyIds }).filter(
    ({ id, status, projectId, acceptanceDate }) =>
      status === 'aktif' || (acceptanceDate && registrationOf(projectId, acceptanceDate)?.id === id),
  );
  // Grouping leaves out a status that no project has, hence the empty lists as defaults.
  const { aktif = [], arsiv = [] } = Object.groupBy(
    listDestekProjects(db, { companyIds }),
    ({ status }) => status,
  );
  // Only active projects get in, so the map serves as the filter for ofZone and as the source of
  // codes and titles.
  const projects = new Map(aktif.map((project) => [project.id, project]));
  // Still holds the registrations of archived projects, which putAway needs; ofZone is the part
  // whose projects are active.
  const everInZone = own.filter(({ zoneName }) => normalizeForSearch(zoneName) === zone);
  const ofZone = everInZone.filter(({ projectId }) => projects.has(projectId));
  // Archived projects get no place in the tables. Those whose window in this zone meets the period
  // are collected for a warning, and a registration without an acceptance date isn't enough for
  // that.
  const putAway = arsiv.filter(({ id }) =>
    everInZone.some(
      (row) =>
        row.projectId === id &&
        row.acceptanceDate &&
        meets(tgbWindow(row), { from: periodFrom, to: periodTo }),
    ),
  );
  const projectIds = ofZone.map(({ projectId }) => projectId);
  // A line belongs here if the registration that its project had on that very day is one of this
  // zone's. A project that changed zones within the period thus brings in only the lines of its
  // days here, and a day without a registration brings in none.
  const wasHere = ({ projectId }: { projectId: string }, day: string) =>
    ofZone.some(({ id }) => id === registrationOf(projectId, day)?.id);
  /** The zones whose projects run on the day at the workplace; where none names it, all in which the company has some. */
  const zonesOf = ({ workplaceId, workDate }: { workplaceId: string | null; workDate: string }) => {
    // Looks at the registrations of every zone, not just the report's, because the caller must
    // know whether another zone is possible too. If projects run in zones A and B and none is
    // registered at the workplace, the set is A and B; if one of A is registered there, it is A
    // alone.
    const running = own.filter((row) => holdsOn(zoneSpan(row), workDate));
    const atPlace = running.filter((row) => workplaceId && row.workplaceId === workplaceId);
    return new Set((atPlace.length ? atPlace : running).map(({ zoneName }) => normalizeForSearch(zoneName)));
  };
  const codeOf = ({ projectId }: { projectId: string }) => projects.get(projectId)?.code;
  const filter = { companyIds, projectIds };
  const judge = scopeReader(db, { companyIds, projectIds });

  const revenues: { line: TgbRevenueLine; outcome: ScopeOutcome | null }[] = [];
  const expenses: TgbExpenseLine[] = [];
  const times: TgbTimeLine[] = [];
  const unplaced: TgbTimeLine[] = [];
  // Each month is read by itself, so that the generator can pause between months.
  for (const days of daysByMonth(periodFrom, periodTo)) {
    // The outcome stays beside its line, null where there is no judgement, since both the table
    // and three of the warnings tell of revenues by what is gathered here.
    for (const line of listTgbRevenues(db, { ...filter, ...days }))
      if (wasHere(line, line.revenueDate))
        revenues.push({ line, outcome: judge(line)?.result.outcome ?? null });
    expenses.push(
      ...listTgbExpenses(db, { ...filter, ...days }).filter((line) => wasHere(line, line.expenseDate)),
    );
    times.push(...listTgbTimes(db, { ...filter, ...days }).filter((line) => wasHere(line, line.workDate)));
    for (const line of supportTimes(db, companyId, days)) {
      const zones = zonesOf(line);
      // Support time goes into the tables only if this zone is the sole candidate. With others in
      // question it goes to unplaced, which feeds a warning and no table; if this zone isn't among
      // them, the line is dropped.
      if (zones.has(zone)) (zones.size > 1 ? unplaced : times).push(line);
    }
    yield;
  }
  // Has to wait for the loop to end, since it adds up the minutes of all months.
  const workers = workersOf(times);
  // A project that had ended, or that began later, belongs to the report only with what it still did in the period.
  const active = new Set(
    [...revenues.map(({ line }) => line), ...expenses, ...workers].map(({ projectId }) => projectId),
  );
  const registrations = ofZone.filter(
    (row) => active.has(row.projectId) || meets(zoneSpan(row), { from: periodFrom, to: periodTo }),
  );
  // Rights follow the projects that the report shows, so a registration dropped just above brings
  // none along.
  const rights = listTgbIpRights(db, {
    companyIds,
    projectIds: registrations.map(({ projectId }) => projectId),
    statuses: ['aktif'],
  });
  yield;

  // Labels and cells are tied by position alone: a column that is added or moved must change in
  // both lists.
  const sections = [
    section(
      'projeler',
      'Projeler',
      ['Proje', 'Ad', 'Aşama', 'Başlangıç', 'Bitiş', 'Onay no', 'Yönetici şirketteki dosya no'],
      registrations.map((row) => {
        // The window gives the dates shown, while zoneSpan decided above whether the row appears.
        const { from, to } = tgbWindow(row);
        const title = projects.get(row.projectId)?.title;
        const dates = [dateText(from), dateText(to)];
        return [codeOf(row), title, TGB_STAGE_LABELS[row.stage], ...dates, row.acceptanceRef, row.managerRef];
      }),
    ),
    section(
      'personel',
      'Personel',
      ['Personel kodu', 'Görev', 'Proje', 'Saat'],
      workers.map((row) => [
        row.personRef,
        row.roleText,
        codeOf(row),
        formatNumber(row.minutes / MINUTES_IN_HOUR, 2),
      ]),
    ),
    section(
      'gelirler',
      'Gelirler',
      ['Tarih', 'Proje', 'Tür', 'Açıklama', 'Belge no', 'Tutar', 'İstisna kapsamı'],
      revenues.map(({ line, outcome }) => [
        formatDateTR(line.revenueDate),
        codeOf(line),
        REVENUE_KIND_LABELS[line.kind],
        line.description,
        line.documentNo,
        moneyText(line.amountMinor),
        outcome ? SCOPE_OUTCOME_LABELS[outcome] : 'Değerlendirilmedi',
      ]),
    ),
    section(
      'giderler',
      'Giderler',
      ['Tarih', 'Proje', 'Tür', 'Açıklama', 'Belge no', 'Tutar', 'Atıf'],
      expenses.map((line) => [
        formatDateTR(line.expenseDate),
        codeOf(line),
        EXPENSE_KIND_LABELS[line.kind],
        line.description,
        line.documentNo,
        moneyText(line.amountMinor),
        line.attribution ? TGB_TREATMENT_LABELS[line.attribution.treatment] : 'Atfedilmedi',
      ]),
    ),
    section(
      'fikri-haklar',
      'Fikrî haklar',
      ['Proje', 'Hak', 'Tür', 'Durum', 'Başvuru no', 'Tescil no', 'Tescil tarihi'],
      rights.map((row) => [
        codeOf(row),
        row.title,
        TGB_IP_TYPE_LABELS[row.rightType],
        TGB_IP_STATUS_LABELS[row.ipStatus],
        row.applicationNo,
        row.registrationNo,
        dateText(row.registrationDate),
      ]),
    ),
  ];

  // A count of zero gives null, which the last filter removes.
  const countOf = <Item>(items: readonly Item[], lacks: (item: Item) => boolean, text: string) => {
    const count = items.filter(lacks).length;
    return count ? `${count} ${text}` : null;
  };
  // Dates compare as text. A template valid to 2023-12-31 is outdated for a period from
  // 2024-01-01. Without an end date the period's start is compared with itself, so the template
  // never counts as expired.
  const outdated = periodTo < (template?.validFrom ?? '') || periodFrom > (template?.validTo ?? periodFrom);
  const warnings = [
    !ofZone.length &&
      `${template?.zoneName ?? 'Bu bölge'} için etkin proje kaydı yok. Projedeki bölge adının şablondakiyle aynı yazıldığını kontrol edin.`,
    outdated &&
      `Şablon bu dönemde geçerli görünmüyor (${formatDate(periodFrom)} – ${formatDate(periodTo)}); yönetici şirketin güncel şablonunu kontrol edin.`,
    putAway.length > 0 &&
      `${putAway.map(({ code }) => code).join(', ')}: proje arşivde olduğu için taslakta yok. ${IF_FINISHED}`,
    countOf(registrations, (row) => !row.acceptanceRef, 'projenin kabul onayı kaydedilmemiş.'),
    registrations.length > 0 && !workers.length && 'Dönemde projelere yazılmış personel çalışması yok.',
    unplaced.length > 0 &&
      `${[...new Set(unplaced.map(({ personRef }) => personRef))].join(', ')}: destek personelinin hangi bölgede çalıştığı belli değil, taslakta yok. İşyerini personelin kaydında ve projelerin bölge kaydında seçin.`,
    countOf(revenues, ({ line }) => line.amountMinor === null, 'gelirin tutarı yazılmamış.'),
    countOf(revenues, ({ outcome }) => outcome === null, 'gelirin istisna kapsamı değerlendirilmemiş.'),
    countOf(revenues, ({ outcome }) => outcome === 'dogrulanmali', 'gelirin istisna kapsamı doğrulanmalı.'),
    countOf(expenses, (line) => line.amountMinor === null, 'giderin tutarı yazılmamış.'),
    countOf(expenses, (line) => line.attribution === null, 'gider atfedilmemiş.'),
  ];
  // Entries whose condition didn't hold are false or null; only the texts stay, in the order
  // above.
  return { sections, warnings: warnings.filter((text) => typeof text === 'string') };
}
