// Loaded into the main process by `--require`: its own requests to the hosts of `pool-site.ts` reach this computer.
const dns = require('node:dns');

const lookUp = dns.lookup;
dns.lookup = (host, options, done = options) =>
  lookUp(host.endsWith('.test') ? '127.0.0.1' : host, done === options ? {} : options, done);
