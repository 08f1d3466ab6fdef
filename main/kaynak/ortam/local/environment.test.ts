/*
 * Runs the local SQL Server checks against an invented Windows, with no registry, service or
 * firewall touched. A fake runner answers the reg, sc.exe and netsh calls from a table of keys, a
 * list of running services and a text of firewall rules. Each test builds its own computer from
 * these three and compares the scan or the five network checks with what that computer should
 * show.
 */
import { expect, test } from 'vitest';
import type { Runner } from '#workers/sql/programs.ts';
import { createLocalSqlEnvironment } from './environment.ts';

const TCP = 'ID1\\MSSQLServer\\SuperSocketNetLib\\Tcp';
/**
 * The closing line holds blanks, so the rule splitter has to accept a separator that isn't quite
 * empty.
 */
const rule = (...lines: string[]) => `${lines.join('\r\n')}\r\n  \r\n`;
const SERVER_RULE = 'Program:   c:\\sql\\binn\\SQLSERVR.EXE';

function windows(keys: Record<string, Record<string, string>>, running: string[], rules: string) {
  // Keys are given by their endings. The blank id of BOS must be skipped, and the lower-case
  // zrv2019exp must count as the instance already found in the first view.
  const all: typeof keys = {
    'SOFTWARE\\Microsoft\\Microsoft SQL Server\\Instance Names\\SQL': { ZRV2019EXP: 'ID1', BOS: '' },
    'WOW6432Node\\Microsoft\\Microsoft SQL Server\\Instance Names\\SQL': {
      zrv2019exp: 'ID9',
      MSSQLSERVER: 'ID2',
    },
    'ID1\\Setup': { PatchLevel: '15.0.2000.5', Edition: 'Express Edition', SQLBinRoot: 'C:\\SQL\\Binn' },
    ...keys,
  };
  // No output stands for a failed command, as for a key or service that doesn't exist.
  const answer = (stdout?: string) => ({
    code: stdout === undefined ? 1 : 0,
    stdout: stdout ?? '',
    stderr: '',
  });
  // The second argument is the key for reg and the service name for sc.exe.
  const run: Runner = async (exe, [, name = '']) => {
    if (exe === 'netsh') return answer(rules);
    const state = running.includes(name) ? '4  RUNNING' : '1  STOPPED';
    if (exe === 'sc.exe')
      return answer(name === 'MSSQLSERVER' ? undefined : `TYPE : 10  WIN32_OWN_PROCESS\r\nSTATE : ${state}`);
    const values = Object.entries(all).find(([end]) => name.endsWith(end))?.[1];
    const lines = Object.entries(values ?? {}).map(([key, data]) => `    ${key}    REG_SZ    ${data}\r\n`);
    // A subkey with its own Version follows the key's values. If the parser read on into it, "9"
    // would win over PatchLevel and the product expected below would be wrong.
    return answer(
      values && `\r\n${name}\r\n${lines.join('')}\r\n${name}\\Alt\r\n    Version    REG_SZ    9\r\n`,
    );
  };
  return createLocalSqlEnvironment({ run, platform: 'win32', machineName: 'MyPC' });
}

test('instances of both registry views are listed once', async () => {
  expect(await windows({}, [], '').scanInstances()).toMatchObject({
    browserRunning: false,
    instances: [
      {
        name: 'ZRV2019EXP',
        product: 'SQL Server 2019',
        serviceStatus: 'Stopped',
        running: false,
        hint: 'zirve',
      },
      { name: 'MSSQLSERVER', version: null, serviceStatus: null },
    ],
  });
});

test('each of the five checks measures its own setting', async () => {
  const settings = (Enabled: string, TcpDynamicPorts: string, LoginMode: string) => ({
    [TCP]: { Enabled },
    [`${TCP}\\IPAll`]: { TcpPort: '', TcpDynamicPorts },
    'ID1\\MSSQLServer': { LoginMode },
  });
  // U+FFFD takes the place of letters that the console garbled. The second rule names no protocol
  // and its range 1400-1500 holds 1434, so it lets the Browser through.
  const open =
    rule('Etkin: Evet', 'Profiller: Özel,Etki alanı', SERVER_RULE) +
    rule('YerelBa\uFFFDlant\uFFFDNoktas\uFFFD: 80,1400-1500');
  const ready = windows(settings('0x1', '50123', '0x2'), ['SQLBrowser'], open);
  expect((await ready.checkNetwork('mypc\\zrv2019exp')).map(({ passed }) => passed)).toEqual(
    Array(5).fill(true),
  );
  // Another computer's name must leave every check unmeasured, not failed.
  expect((await ready.checkNetwork('OTHER\\ZRV2019EXP')).map(({ passed }) => passed)).toEqual(
    Array(5).fill(null),
  );

  // TCP 1434 is no help to the Browser, which uses UDP. The server's own rule is present, so the
  // failure can only come from the Browser's.
  const tcpOnly = rule('Protocol: TCP', 'LocalPort: 1434') + rule('Enabled: Yes', SERVER_RULE);
  const [, , , firewall] = await windows(
    settings('0x1', '50123', '0x2'),
    ['SQLBrowser'],
    tcpOnly,
  ).checkNetwork('ZRV2019EXP');
  expect(firewall?.passed).toBe(false);

  // The two server rules are disabled or blocking. The one rule left opens 1434, which doesn't
  // admit the server.
  const shut =
    rule('Etkin: Hay\uFFFDr', SERVER_RULE) + rule('Action: Block', SERVER_RULE) + rule('LocalPort: 1434');
  const checks = await windows(settings('0x0', '0', '0x1'), [], shut).checkNetwork('ZRV2019EXP');
  expect(checks).toMatchObject(Array(5).fill({ passed: false, fix: expect.any(String) }));
});
