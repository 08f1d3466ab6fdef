// A December payroll of 2,000 against one of 200: a row may cost no more for the rows before it.
import { testCore } from '#main/testing/test-core.ts';
import type { Measurement } from './run.ts';

const [FEW, MANY] = [200, 2000];
const ROUNDS = 5;

export default async function measure(): Promise<Measurement[]> {
  const owner = await (await testCore({ seeded: true })).signedIn('sahip');
  async function timePerRow(length: number): Promise<number> {
    const rows = Array.from({ length }, (_, index) => ({
      name: `P${index}`,
      grossMinor: 3_303_000 + index * 9137,
      cumulativeBaseMinor: 31_000_000 + index * 80_001,
    }));
    const times: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      const start = performance.now();
      const { computedCount } = await owner.call('bordro.toplu', { period: '2026-12', rows });
      // A payroll that skipped rows would look fast, so a short count ends the measurement.
      if (computedCount !== length) throw new Error('Toplu bordro eksik hesaplandı.');
      times.push(performance.now() - start);
    }
    // The fastest round counts, as disturbance only adds time. Divided by the length, steady work
    // gives a ratio near 1 between 2,000 and 200 rows, while work that grows with the square of
    // the rows gives one near 10.
    return Math.min(...times) / length;
  }
  const ratio = (await timePerRow(MANY)) / (await timePerRow(FEW));
  return [{ name: 'uzun toplu bordroda satır başına süre', ratio, goal: 1.5 }];
}
