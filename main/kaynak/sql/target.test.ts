/*
 * Table tests for two steps that open no connection: sorting a typed host into "yerel", "ozel" or
 * "dis", and turning a connection spec into the driver and address that reach it. The second step
 * goes through a helper that starts from a complete SQL login on one server and lays the row's own
 * fields over it, so a row names only what it is about. Refusals use the same helper and are told
 * apart by a piece of their message.
 */
import { expect, test } from 'vitest';
import { classifySqlHost } from './host-scope.ts';
import { type SqlConnectionSpec, targetOf } from './target.ts';

test.each([
  ['yerel', ['.', '127.0.0.1,1433', '(localdb)\\Zevra', 'LOCALHOST', '[::1]']],
  ['ozel', ['10.0.0.5', '172.16.0.1', '192.168.1.5\\ZIRVE', '169.254.3.4', 'tcp:10.1.1.1,1433', 'SUNUCU01']],
  ['ozel', ['tcp:[fd12:3456::1]', 'fe80::1', '::ffff:192.168.1.1', 'sql.ofis.local']],
  [
    'dis',
    [
      '',
      '172.32.0.1',
      '134744072',
      '100.1.1.1',
      '10.example.com',
      'local.example.com',
      '2001:db8::1',
      '::ffff:8.8.8.8',
    ],
  ],
])('hosts that are "%s"', (scope, hosts) => {
  // Keeps the hosts that land in another scope, so one failure shows all the wrong ones of its
  // row.
  expect(hosts.filter((host) => classifySqlHost(host) !== scope)).toEqual([]);
});

/**
 * The stubbed finder has a path to give, so "yedek_yerel" takes the sqlcmd branch here whatever
 * the machine has installed.
 */
const target = (spec: Partial<SqlConnectionSpec>) =>
  targetOf(
    {
      accessMode: 'yedek_ornek',
      host: 'SUNUCU',
      instance: null,
      port: null,
      database: 'K',
      auth: 'sql',
      username: 'ali',
      password: 'p',
      encrypt: true,
      trustCert: false,
      allowExternal: false,
      ...spec,
    },
    { findSqlcmd: () => ({ path: 'sqlcmd.exe', origin: 'path' }) },
  );

// Only the fields named on the right are compared. In the row with port 70000 the number is above
// 65535 and becomes null, while the instance beside it is kept; in the row with "A" and "B" the
// separate field beats the typed instance, yet the typed port 1500 still counts.
test.each<[Partial<SqlConnectionSpec>, object]>([
  [{ host: '192.168.1.5:1500' }, { driver: 'tds', server: '192.168.1.5', port: 1500, instance: null }],
  [{ host: 'SUNUCU\\mssqlserver' }, { driver: 'tds', server: 'SUNUCU', instance: null }],
  [{ host: 'tcp:SUNUCU,1433' }, { driver: 'tds', server: 'SUNUCU', port: 1433, instance: null }],
  [{ host: '(local)\\SQLEXPRESS,70000' }, { server: 'localhost', instance: 'SQLEXPRESS', port: null }],
  [
    { host: '[fd12::1]\\A,1500', instance: 'B' },
    { server: 'fd12::1', instance: 'B', port: 1500 },
  ],
  [
    { auth: 'windows', username: 'OFIS\\ali' },
    { driver: 'tds', domain: 'OFIS', username: 'ali' },
  ],
  [{ username: 'OFIS\\ali' }, { domain: null, username: 'OFIS\\ali' }],
  [
    { auth: 'windows', password: null, instance: 'Z', port: 14 },
    { driver: 'powershell', server: 'SUNUCU\\Z,14' },
  ],
  [{ host: 'sql.example.com', allowExternal: true }, { server: 'sql.example.com' }],
  [
    { host: 'sql.example.com', accessMode: 'yedek_yerel' },
    { driver: 'sqlcmd', server: '(localdb)\\Zevra' },
  ],
])('%o is reached as %o', (spec, reached) => {
  expect(target(spec)).toMatchObject(reached);
});

// The first row would need no password on a local network; it fails because the address is tested
// before a driver is chosen.
test.each<[Partial<SqlConnectionSpec>, string]>([
  [{ host: 'sql.example.com', auth: 'windows', password: null }, 'yerel ağın dışında'],
  [{ username: null }, 'kullanıcı adını yazın'],
  [{ password: null }, 'parolayı yazın'],
])('%o is refused', (spec, message) => {
  expect(() => target(spec)).toThrow(message);
});
