// Preloaded into the launcher's children, so that they end with it even when it is killed.
process.on('disconnect', () => process.kill(process.pid, 'SIGTERM'))
process.channel?.unref()
