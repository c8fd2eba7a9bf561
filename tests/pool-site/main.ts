// Opens the tests' record pools to try them out: `node tools/run.mjs tests/pool-site/main.ts [port]`.
import { MEMBER, PoolSite } from './pool-site';

/**
 * A fixed port unless another is given, so that the printed addresses stay the same from run to
 * run. The listening server keeps the process alive after the text is printed.
 */
const site = await PoolSite.start(Number(process.argv[2] ?? 8443));
/**
 * Pairs of a pool's slug and the address that takes its place, separated by spaces.
 */
const pools = `direct-music-service=${site.address('spinvault')} djcity=${site.address('cratebase')}`;
console.log(`
Two record pools answer until you press Ctrl+C:
  ${site.address('spinvault')}
  ${site.address('cratebase')} (signs in on a host of its own)
Sign in as ${MEMBER.email} with ${MEMBER.password}

Harbenlow takes them for Direct Music Service and DJ City when it starts with
${Object.entries({ ...site.environment, HARBENLOW_POOL_SITES: pools })
  .map(([name, value]) => `  ${name}='${value}'`)
  .join('\n')}

${site.address()}trouble/captcha makes every page ask whether you are human. Also: maintenance, slow, broken, signed-out, none.
`);
