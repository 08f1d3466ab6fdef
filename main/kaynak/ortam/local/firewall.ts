// The firewall's rule list, in English or Turkish. A console's code page may have garbled the Turkish letters.
import { SQL_BROWSER_UDP_PORT } from '#shared/kaynak/ortam/server-names.ts';

const INACTIVE =
  /^\s*(?:(?:Enabled|Etkin)\s*:\s*(?:No|Hay.r)|(?:Action|Eylem)\s*:\s*(?:Block|Engelle))\s*$/im;
const PROFILES = /^\s*(?:Profiles|Profiller)\s*:(.*)$/im;
const PROTOCOL = /^\s*(?:Protocol|Protokol)\s*:\s*(TCP|UDP)\s*$/im;
const LOCAL_PORT = /^\s*(?:LocalPort|Yerel\s*ba.lant.\s*noktas.)\s*:(.*)$/im;

/** A rule for the other protocol opens nothing; many let TCP 1434 through, which the Browser doesn't use. */
function localPortMatches(block: string, protocol: 'TCP' | 'UDP', port: number): boolean {
  if ((PROTOCOL.exec(block)?.[1] ?? protocol).toUpperCase() !== protocol) return false;
  return (LOCAL_PORT.exec(block)?.[1] ?? '').split(',').some((entry) => {
    const [, from, to = from] = /^(\d+)(?:-(\d+))?$/.exec(entry.trim()) ?? [];
    return Number(from) <= port && port <= Number(to);
  });
}

export interface FirewallFinding {
  /** How many rules let the server's program through, and in which profiles. */
  serverRules: number;
  profiles: string[];
  browserRule: boolean;
  portRule: boolean;
}

export function parseFirewallRules(
  listing: string,
  program: string | null,
  port: number | null,
): FirewallFinding {
  const rules = listing.split(/\r?\n[ \t]*\r?\n/).filter((block) => !INACTIVE.test(block));
  const ofServer = rules.filter((block) =>
    program ? block.toLowerCase().includes(program.toLowerCase()) : /\\sqlservr\.exe\s*$/im.test(block),
  );
  const profiles = ofServer.flatMap((block) => PROFILES.exec(block)?.[1]?.split(/[,;]/) ?? []);
  return {
    serverRules: ofServer.length,
    profiles: [...new Set(profiles.flatMap((name) => name.trim() || []))],
    browserRule: rules.some(
      (block) =>
        /\\sqlbrowser\.exe\s*$/im.test(block) || localPortMatches(block, 'UDP', SQL_BROWSER_UDP_PORT),
    ),
    portRule: port !== null && rules.some((block) => localPortMatches(block, 'TCP', port)),
  };
}
