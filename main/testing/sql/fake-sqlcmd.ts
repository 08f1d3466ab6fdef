// Run as a program, it plays the SQL command-line tool: node fake-sqlcmd.ts DATABASE.json ARGUMENTS…
import { readFileSync } from 'node:fs';
import { answer } from './fake-server.ts';

const [description = '', ...args] = process.argv.slice(2);
const argument = (flag: string) => args[args.indexOf(flag) + 1] ?? '';

const script = readFileSync(argument('-i'), 'utf8');
const query = /^\ufeffSET .*?\nSELECT \((.*) FOR JSON PATH, INCLUDE_NULL_VALUES\) AS j$/s.exec(script)?.[1];
if (!query) throw new Error(`Incorrect syntax: ${script}`);
const rows = answer(JSON.parse(readFileSync(description, 'utf8')), argument('-d'), query);
console.log(rows.length ? JSON.stringify(rows).replace(/.{100}/g, '$&\r\n') : 'NULL');
