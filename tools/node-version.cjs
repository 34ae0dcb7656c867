// Loaded before every tool, by whatever Node.js there is: written so that old ones can read it.
var have = process.versions.node.split('.').map(Number);
if (have[0] < 20 || (have[0] === 20 && have[1] < 19)) {
  console.error('Node.js 20.19 or newer is needed. Installed is', process.versions.node);
  process.exit(1);
}
