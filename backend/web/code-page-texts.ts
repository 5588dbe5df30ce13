import type { AppLocale } from '#shared/identity/app-locale'

interface CodePageTexts {
  readonly title: string
  readonly whereToFind: string
  readonly code: string
  readonly submit: string
  readonly noCode: string
}

export const CODE_PAGE_TEXTS: Readonly<Record<AppLocale, CodePageTexts>> = {
  en: {
    title: 'Enter the code',
    whereToFind: 'It appears in the terminal in which tessaLoom was started.',
    code: 'Sign-in code',
    submit: 'Sign in',
    noCode: 'There is no new code at the moment. The terminal may say why.',
  },
  'zh-CN': {
    title: '输入验证码',
    whereToFind: '验证码显示在启动 tessaLoom 的终端里。',
    code: '登录验证码',
    submit: '登录',
    noCode: '目前没有新的验证码。终端里可能写着原因。',
  },
  'zh-TW': {
    title: '輸入驗證碼',
    whereToFind: '驗證碼顯示在啟動織言的終端機中。',
    code: '登入驗證碼',
    submit: '登入',
    noCode: '目前沒有新的驗證碼。終端機中可能寫著原因。',
  },
  ja: {
    title: 'コードを入力',
    whereToFind: 'tessaLoomを起動したターミナルに表示されます。',
    code: 'ログインコード',
    submit: 'ログイン',
    noCode: '今は新しいコードを出せません。理由がターミナルに表示されている場合があります。',
  },
  fr: {
    title: 'Saisissez le code',
    whereToFind: 'Il s’affiche dans le terminal où tessaLoom a été lancé.',
    code: 'Code de connexion',
    submit: 'Se connecter',
    noCode: 'Pas de nouveau code pour le moment. Le terminal en indique peut-être la raison.',
  },
  es: {
    title: 'Introduce el código',
    whereToFind: 'Aparece en la terminal donde se inició tessaLoom.',
    code: 'Código de inicio de sesión',
    submit: 'Iniciar sesión',
    noCode: 'Por ahora no hay un código nuevo. Quizá la terminal indique el motivo.',
  },
  pt: {
    title: 'Digite o código',
    whereToFind: 'Ele aparece no terminal em que o tessaLoom foi iniciado.',
    code: 'Código de acesso',
    submit: 'Entrar',
    noCode: 'No momento não há um novo código. Talvez o terminal mostre o motivo.',
  },
  de: {
    title: 'Gib den Code ein',
    whereToFind: 'Er erscheint in dem Terminal, in dem tessaLoom gestartet wurde.',
    code: 'Anmeldecode',
    submit: 'Anmelden',
    noCode: 'Im Moment gibt es keinen neuen Code. Vielleicht steht im Terminal, warum.',
  },
}
