/*
 * Drives the real channel and session code against a small Node process in place of PowerShell, so
 * the tests need neither Windows nor a server. Requests and answers pass through real pipes, as
 * lines of JSON.
 */
import { spawn } from 'node:child_process';
import { expect, test } from 'vitest';
import { PowerShellChannel } from './channel.ts';
import { openSession } from './driver.ts';

/** Speaks the loop's protocol; the database's name and the statement say how to go wrong. */
const STAND_IN = `
  console.log('Telif hakkı');
  require('node:readline').createInterface(process.stdin).on('line', (line) => {
    const { op, database, sql, params, timeout } = JSON.parse(line);
    if (sql?.endsWith('çök')) return process.stderr.write('bellek bitti', () => process.exit(1));
    const number = Number(database ?? 0);
    const rows = op === 'query' ? { ...params, timeout } : [];
    console.log(JSON.stringify(number ? { ok: false, number, message: 'olmadı' } : { ok: true, rows }));
  });`;

/**
 * `database` doubles as the error number the opening fails with; null becomes 0, which succeeds.
 */
function open(database: string | null, exe = process.execPath) {
  const target = { driver: 'powershell', server: '.', database, encrypt: false, trustCert: true } as const;
  return openSession(new PowerShellChannel(spawn(exe, ['-e', STAND_IN])), target, 60_000, 60_500);
}

const options = { id: 's', timeoutMs: 90_000, maxRows: 5 };

test('a single row comes as a list; a process that dies fails its statement and the next', async () => {
  const session = await open(null);
  expect(await session.query('SELECT', { ad: 'ığş' }, options)).toEqual([{ ad: 'ığş', timeout: 61 }]);
  await expect(session.query('çök', {}, options)).rejects.toThrow(
    'beklenmedik biçimde kapandı. bellek bitti',
  );
  await expect(session.query('SELECT', {}, options)).rejects.toThrow('Windows SqlClient süreci kapalı.');
});

test.each([
  ['18456', 'giris'],
  ['4060', 'veritabani'],
  ['-1', 'ornek'],
  ['208', 'sunucu'],
])('error %s at the opening is "%s"', async (number, code) => {
  await expect(open(number)).rejects.toMatchObject({ code });
});

// A failed spawn closes the process too, which rejects the waiting request.
test('a program that isn’t there fails the opening', async () => {
  await expect(open(null, 'olmayan-program')).rejects.toMatchObject({ code: 'surec' });
});
