import { expect, test } from 'vitest'
import { readSkillRequest } from './make-skill'

test.each([
  ['Create a skill that shortens texts', 'Shortens texts'],
  ['And the tides?\n\nCreate a skill that ', ''],
  ['创建一个技能，用来缩短文字', '缩短文字'],
  ['建立一個技能，用來縮短文字', '縮短文字'],
  ['次のことをするスキルを作って：文章を短くする', '文章を短くする'],
  ['次のことをするスキルを作って：', ''],
  ['お願い。契約書を丁寧な日本語に直すスキルを作ってください。', '契約書を丁寧な日本語に直す'],
  ['创建一个把合同翻译成日文的技能', '把合同翻译成日文'],
  ['Crée une compétence qui raccourcit les textes', 'Raccourcit les textes'],
  ['Crea una habilidad que acorte textos', 'Acorte textos'],
  ['Crie uma habilidade que encurte textos', 'Encurte textos'],
  ['Erstelle einen Skill, der Texte kürzt', 'Texte kürzt'],
  ['Can you create a skill?', ''],
  ['¿Cómo se crea una habilidad?', ''],
  ['可以创建一个技能吗？', ''],
  ['スキルを作ってください', ''],
  ['How do I create a skill that shortens texts?', null],
  ['Which skill shortens texts?', null],
])('reads what skill is asked for: %s', (question, purpose) => expect(readSkillRequest(question)).toBe(purpose))
