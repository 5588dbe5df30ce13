/** Names the tests that passed only on a retry, so that a rare fault does not hide in a green run. */
export const retriedTestsReporter = {
  onTestRunEnd(modules) {
    const tests = modules.flatMap((module) => [...module.children.allTests('passed')])
    const retried = tests.filter((test) => test.diagnostic()?.retryCount > 0)
    if (retried.length === 0) return
    console.log('Passed only on the second try:')
    for (const test of retried) {
      const [error] = test.result().errors ?? []
      const place = error?.stacks?.[0] && `:${error.stacks[0].line}`
      console.log(`  ${test.module.relativeModuleId}${place ?? ''} > ${test.fullName}`)
      console.log(`    ${error?.message.split('\n')[0] ?? ''}`)
    }
  },
}
