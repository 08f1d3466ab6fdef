import { threadId } from 'node:worker_threads';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { ReportStep } from '#workers/parse/tasks.ts';
import { serveTasks } from '#workers/serve-task.ts';

let held = new Uint8Array();

/** Every way in which a thread's task can go. */
const testTasks = {
  /** Stands for reading a large file. */
  read({ bytes, rowCount }: { bytes: Uint8Array; rowCount: number }, report: ReportStep) {
    report('Dosya okunuyor', 0.1);
    report('Satırlar hazırlanıyor', null);
    const rows = Array.from({ length: rowCount }, (_, row) => [row, `100.01.${row}`, 'Kasa', row / 4, null]);
    return { sheets: [{ name: 'Mizan', rows }], bytes };
  },
  missingIn({ known, asked }: { known: ReadonlySet<string>; asked: string[] }) {
    return asked.filter((one) => !known.has(one));
  },
  refuse(sheet: string) {
    throw new ZvError('DOGRULAMA', 'Sayfa çok uzun.', { sheet });
  },
  fail(message: string) {
    throw new RangeError(message);
  },
  leave(code: number) {
    process.exit(code);
  },
  /** Dies once it has answered; a long answer is still being taken then. */
  leaveAfterwards(rowCount: number) {
    setImmediate(() => process.exit(1));
    return Array.from({ length: rowCount }, (_, row) => [row]);
  },
  /** Holds so many bytes when it answers. */
  hold(mb: number) {
    held = new Uint8Array(mb * 1_000_000);
    return { thread: threadId, mb: held.length / 1_000_000 };
  },
  hoard(_: null) {
    const kept: number[][] = [];
    for (;;) kept.push(new Array(1_000_000).fill(0.5));
  },
  hang(_: null, report: ReportStep) {
    report('Takıldı', null);
    for (;;);
  },
};
export type TestTasks = typeof testTasks;

serveTasks(testTasks);
