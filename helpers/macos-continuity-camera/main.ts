// Stands in for the helper that takes a photo with a nearby phone. There is no such phone here.
process.stdin.once('data', () => process.stdout.write('{"kind":"unavailable"}\n', () => process.exit()))
