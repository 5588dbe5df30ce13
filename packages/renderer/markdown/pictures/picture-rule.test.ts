import { expect, test } from 'vitest'
import { choosePicture, mayLoadPicture, trustFileOrigin } from './picture-rule'

test('a picture loads by itself only from where the account’s files are, or once it was chosen', () => {
  trustFileOrigin('https://files.example/a.png?signature=1')
  choosePicture('https://other.example/chosen.png', { remember: false })
  const mayLoad = {
    'https://files.example/b.png': true,
    'data:image/png;base64,AA==': true,
    'https://other.example/chosen.png': true,
    'https://other.example/chosen.png?q=words': false,
    'https://files.example@other.example/b.png': false,
    'https://files.example.other.example/b.png': false,
    'http://files.example/b.png': false,
    'https://files.example:8443/b.png': false,
    '//other.example/b.png': false,
  }
  expect(Object.fromEntries(Object.keys(mayLoad).map((address) => [address, mayLoadPicture(address)]))).toEqual(mayLoad)
})
