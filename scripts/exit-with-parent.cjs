// Preloaded into the launcher's children, so that they end with it even when it is killed, but not with its terminal.
process.on('disconnect', () => process.kill(process.pid, 'SIGTERM'))
process.channel?.unref()
for (const output of [process.stdout, process.stderr]) output.on('error', () => {})
