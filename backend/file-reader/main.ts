// Prints the text of a file that somebody has attached. Such a file is not to be trusted, so it is read in a process of
// its own, which can be ended: file-reader.js FILE NAME MIME_TYPE MAX_LENGTH
import { readFileText } from './read-file-text'

const [file = '', name = '', mimeType = '', maxLength = ''] = process.argv.slice(2)

readFileText(file, { name, mimeType }, Number(maxLength)).then(
  (text) => process.stdout.write(JSON.stringify(text)),
  () => process.exit(1),
)
