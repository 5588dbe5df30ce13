/*
 * Writes a small Node program to disk that stands in for a native helper, so that tests can start
 * it as a real process.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { onTestFinished } from 'vitest'

/** A helper program that runs the script with `request`, `fs` and `send`, and an empty temporary folder beside it. */
export function createScriptedHelper(script: string) {
  const folder = mkdtempSync(path.join(tmpdir(), 'scripted-helper-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  // The program lies outside the temporary folder, so a test can expect that folder to be empty.
  const [executable, tempFolder] = [path.join(folder, 'helper.cjs'), path.join(folder, 'temp')]
  // The script runs in an async function and may await. Standard input may stay open, so the
  // program has to exit by itself.
  const program = `#!${process.execPath}
    const fs = require('node:fs')
    const send = (message) => fs.writeSync(1, JSON.stringify(message) + '\\n')
    process.stdin.once('data', async (line) => { const request = JSON.parse(line); ${script}; process.exit() })`
  writeFileSync(executable, program, { mode: 0o755 })
  mkdirSync(tempFolder)
  return { folder, executable, tempFolder }
}

export const NEVER_ENDS = 'await new Promise((resolve) => setTimeout(resolve, 600_000))'
