/*
 * Covers the rules around deleting companies with their data: what counts as a confirmation, when
 * the deletion is unavailable, and how runPurge moves through its list. The runPurge tests pass in
 * a `purge` function of their own that answers or throws at once, and they note the codes or
 * fingerprints it was called with. No page is rendered and no database is opened.
 */
import { expect, test } from 'vitest';
import type { PurgePreview } from '#shared/contracts/sirket/company-purge.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { type PurgeConfirmation, purgeConfirmErrors, purgeUnavailableReason } from './confirmation.ts';
import { runPurge } from './run-purge.ts';

/**
 * Satisfies both ways of confirming, the name for one company and the number for two, so each row
 * below changes just what it is about. The spaces around the name and the phrase are deliberate:
 * they must not count as errors.
 */
const confirmed: PurgeConfirmation = {
  typedName: ' Ada A.Ş. ',
  typedCount: '2',
  reason: 'Devredildi',
  phrase: ' SİL ',
  acknowledged: true,
};

// Each row lists the fields expected to be wrong in the order in which purgeConfirmErrors adds
// them, as the arrays are compared in order.
test.each<[what: string, names: string[], change: Partial<PurgeConfirmation>, wrong: string[]]>([
  ['one company by its name', ['Ada A.Ş.'], { typedCount: '' }, []],
  ['a name whose spaces no screen shows', ['Ada  A.Ş.'], {}, []],
  ['several by their number', ['Ada A.Ş.', 'Bora'], { typedName: '' }, []],
  ['another spelling', ['Ada A.Ş.'], { typedName: 'ada a.ş.' }, ['typedName']],
  ['another number', ['Ada A.Ş.', 'Bora', 'Can'], {}, ['typedCount']],
  [
    'nothing at all',
    ['Ada A.Ş.'],
    { reason: 'test ', phrase: 'sil', acknowledged: false },
    ['reason', 'phrase', 'acknowledged'],
  ],
])('a deletion is confirmed with %s', (_, names, change, wrong) => {
  expect(Object.keys(purgeConfirmErrors(names, { ...confirmed, ...change }))).toEqual(wrong);
});

// An access reason wins even for an archived company and comes back unchanged. Eleven companies
// are one more than the limit of ten.
test('only archived companies are deleted with their data, a few at a time', () => {
  const archived = { status: 'arsiv' } as const;
  expect(purgeUnavailableReason([archived], null)).toBeNull();
  expect(purgeUnavailableReason([archived], 'Yetki yok.')).toBe('Yetki yok.');
  expect(purgeUnavailableReason([archived, { status: 'aktif' }], null)).toContain('önce arşive alın');
  expect(purgeUnavailableReason(Array(11).fill(archived), null)).toContain('en çok 10 şirket');
});

/**
 * The id equals the code and the name is built from it, which lets a `purge` function check the
 * name it gets from the id alone.
 */
const preview = (code: string): PurgePreview => ({
  id: code,
  code,
  name: `${code} A.Ş.`,
  status: 'arsiv',
  version: 2,
  eligible: true,
  blockers: [],
  warnings: [],
  groups: [],
  totalRecords: 0,
  fingerprint: '',
  disk: { storedFiles: 0, localCopies: 0, instanceCopies: 0, reportFiles: 0 },
});

// When BORA, the second of three, fails, ADA is finished and CAN is never started. When ADA fails,
// nothing is finished, so the closing sentence differs.
test.each([
  ['ADA', [], 'Hiçbir şirket silinmedi.'],
  ['BORA', ['ADA'], 'Önceki şirketler silindi; kalanlara dokunulmadı.'],
])(
  'the first failure (%s) stops the deletion and tells what became of the others',
  async (failing, done, rest) => {
    const tried: string[] = [];
    const { finished, failure } = await runPurge(['ADA', 'BORA', 'CAN'].map(preview), confirmed, {
      onStart: (code) => tried.push(code),
      async purge({ id, confirmName }) {
        // With three companies each one's own name is sent, not the name typed in `confirmed`.
        expect(confirmName).toBe(`${id} A.Ş.`);
        if (id === failing) throw new ZvError('DOGRULAMA', 'Yedek alınamadı.');
        const backup = { fileName: '', path: '', sizeBytes: 0, sha256: '', createdAt: '' };
        return {
          id,
          code: id,
          name: '',
          deletedRecords: 0,
          groups: [],
          backup,
          pendingCleanup: 0,
          reportFiles: [],
        };
      },
    });
    expect(finished.map(({ id }) => id)).toEqual(done);
    expect(tried).toEqual([...done, failing]);
    expect(failure).toBe(`${failing} silinemedi: Yedek alınamadı. ${rest}`);
  },
);

test('what went with one company is no change to the next; any other change is', async () => {
  const sent: string[] = [];
  const companies = ['ADA', 'BORA', 'CAN'].map((code) => ({ ...preview(code), fingerprint: `${code} 1` }));
  await runPurge(companies, confirmed, {
    onStart() {},
    async purge({ id, fingerprint, next }) {
      sent.push(fingerprint);
      // Reported as the counts from before each deletion. 'BORA 1' is what BORA's preview says,
      // while CAN's preview says 'CAN 1', so something else must have changed CAN.
      const before = { BORA: 'BORA 1', CAN: 'CAN, değişmiş' };
      return {
        id,
        code: id,
        name: '',
        deletedRecords: 0,
        groups: [],
        pendingCleanup: 0,
        reportFiles: [],
        backup: { fileName: '', path: '', sizeBytes: 0, sha256: '', createdAt: '' },
        recounted: Object.entries(before).flatMap(([other, known]) =>
          next?.includes(other) ? { id: other, before: known, after: `${other} 2` } : [],
        ),
      };
    },
  });
  // BORA's fingerprint was moved on to 'BORA 2' after ADA went. CAN keeps 'CAN 1', since the
  // reported earlier count never matched it.
  expect(sent).toEqual(['ADA 1', 'BORA 2', 'CAN 1']);
});
