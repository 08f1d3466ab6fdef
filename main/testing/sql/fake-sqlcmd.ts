// Run as a program, it plays the SQL command-line tool: node fake-sqlcmd.ts DATABASE.json ARGUMENTS…
import { readFileSync } from 'node:fs';
import { answer } from './fake-server.ts';

const [description = '', ...args] = process.argv.slice(2);
const argument = (flag: string) => args[args.indexOf(flag) + 1] ?? '';

const script = readFileSync(argument('-i'), 'utf8');
/**
 * The script must begin with a byte order mark. In any other shape the statement stays empty, and
 * the check below throws.
 */
const [, statement = '', piece = ''] =
  /^\ufeffSET .*?\nDECLARE .* EXEC \(N'(.*)'\);\n.*SUBSTRING\(@json, @at, (\d+)\)/s.exec(script) ?? [];
const query = /^SELECT \((.*) FOR JSON PATH, INCLUDE_NULL_VALUES\) AS j$/s.exec(
  statement.replaceAll("''", "'"),
)?.[1];
if (!query) throw new Error(`Incorrect syntax: ${script}`);
const rows = answer(JSON.parse(readFileSync(description, 'utf8')), argument('-d'), query);
const pieces = new RegExp(`.{1,${piece}}`, 'gs');
// No rows print nothing. With a piece of 4000, JSON of 9000 characters makes three pieces, each
// framed by tabs and broken after every 100 characters.
for (const [text] of rows.length ? JSON.stringify(rows).matchAll(pieces) : [])
  console.log(`\t${text}\t`.replace(/.{100}/g, '$&\r\n'));
