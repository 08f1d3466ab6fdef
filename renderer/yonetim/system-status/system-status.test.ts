/*
 * Checks two text helpers of the system status screen with tables of cases: how a path is divided
 * into a head and a tail that stays in sight, and what is said of the last pruning, given the list
 * of scheduled jobs.
 */
import { expect, test } from 'vitest';
import type { ScheduledJob } from '#shared/contracts/yonetim/system.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { lastPruneText } from './job-texts.ts';
import { splitPathForDisplay } from './split-path.ts';

test.each([
  ['C:\\Users\\kullanici\\AppData\\Roaming\\Zevra\\Veriler', '\\Zevra\\Veriler'],
  ['C:\\Users\\kullanici\\AppData\\Roaming\\Zevra\\Veriler\\', '\\Zevra\\Veriler\\'],
  ['/home/ada/.config/Zevra/log', '/Zevra/log'],
  ['Veriler\\log', ''],
])('of %s the end stays in sight', (path, tail) => {
  // The head is whatever stands before the tail. For 'Veriler\log' the tail is empty, so slice(0,
  // 11 - 0) keeps the whole path; slice(0, -tail.length) would give an empty head there.
  expect(splitPathForDisplay(path)).toEqual({ head: path.slice(0, path.length - tail.length), tail });
});

const at = '2026-01-15T09:00:00.000Z';
const pruning = (fields: Partial<ScheduledJob>): ScheduledJob => ({
  id: 'retention.prune',
  title: 'Saklama',
  intervalMinutes: 1440,
  lastRunAt: at,
  lastResult: 'basarili',
  lastMessage: null,
  ...fields,
});

test.each([
  ['no such job', [], /^Henüz çalışmadı;/],
  ['never ran', [pruning({ lastRunAt: null, lastResult: 'calismadi' })], /^Henüz çalışmadı;/],
  [
    'failed without words',
    [pruning({ lastResult: 'hata' })],
    `${formatDateTime(at)} · Budama tamamlanamadı.`,
  ],
  [
    'told something',
    [pruning({ lastMessage: '3 kayıt silindi.' })],
    `${formatDateTime(at)} · 3 kayıt silindi.`,
  ],
])('the last pruning: %s', (_name, jobs, text) => expect(lastPruneText(jobs)).toMatch(text));
