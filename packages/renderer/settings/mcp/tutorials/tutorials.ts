export type TutorialBlock =
  | { readonly kind: 'command' | 'tip'; readonly text: string }
  | { readonly kind: 'steps'; readonly items: readonly { readonly text: string; readonly sub?: readonly string[] }[] }

export interface ClientTutorial {
  /** Shown under the title. */
  readonly appliesTo: string
  readonly blocks: readonly TutorialBlock[]
}

export interface TutorialContent {
  /** By the client's id. */
  readonly clients: Readonly<Record<string, ClientTutorial>>
  /** For every client that learns from a skill. */
  readonly skill: ClientTutorial
}

/** By language tag. The names of menus and buttons are those of the other programs. */
export const TUTORIALS: Readonly<Record<string, TutorialContent>> = {
  en: {
    clients: {
      claude: {
        appliesTo: 'On the web and in the desktop app',
        blocks: [
          {
            kind: 'steps',
            items: [
              { text: 'Open the settings and choose “Connectors”.' },
              { text: 'Choose “Add custom connector” and enter:', sub: ['Name: tessaLoom', 'URL: {{MCP_URL}}'] },
              { text: 'Choose “Connect”. Allow access in the browser window that opens.' },
            ],
          },
          { kind: 'tip', text: 'In a chat, turn tessaLoom on in the tools menu beside the text field.' },
        ],
      },
      chatgpt: {
        appliesTo: 'On the web',
        blocks: [
          {
            kind: 'steps',
            items: [
              { text: 'Open the settings, choose “Apps & Connectors”, then “Advanced settings”.' },
              { text: 'Turn on “Developer mode” and go back.' },
              {
                text: 'Choose “Create” and enter:',
                sub: ['Name: tessaLoom', 'MCP server URL: {{MCP_URL}}', 'Authentication: OAuth'],
              },
              { text: 'Choose “Create” again. Allow access in the browser window that opens.' },
            ],
          },
          { kind: 'tip', text: 'If you do not see these settings, your plan does not include custom connectors.' },
        ],
      },
      'claude-code': {
        appliesTo: 'In the terminal',
        blocks: [
          { kind: 'command', text: 'claude mcp add --transport http tessaloom {{MCP_URL}}' },
          {
            kind: 'steps',
            items: [
              { text: 'Run this command in your terminal.' },
              { text: 'Start Claude Code and enter /mcp.' },
              { text: 'Choose tessaloom, then “Authenticate”. Allow access in your browser.' },
            ],
          },
        ],
      },
      codex: {
        appliesTo: 'In the terminal',
        blocks: [
          { kind: 'command', text: 'codex mcp add tessaloom --url {{MCP_URL}}' },
          { kind: 'command', text: 'codex mcp login tessaloom' },
          {
            kind: 'steps',
            items: [
              { text: 'Run both commands in your terminal, one after the other.' },
              { text: 'Allow access in your browser, then start Codex.' },
            ],
          },
        ],
      },
    },
    skill: {
      appliesTo: 'In every version of {{APP}} that knows skills',
      blocks: [
        { kind: 'command', text: 'Install the skill from {{SKILL_REPO}} and use it to work with my tessaLoom notes.' },
        {
          kind: 'steps',
          items: [
            { text: 'Send this text to {{APP}}.' },
            { text: 'When {{APP}} asks for an access key, paste the one from these settings.' },
            { text: 'Ask for one of your notes to see whether it works.' },
          ],
        },
        { kind: 'tip', text: 'If you reset the access key, give {{APP}} the new one.' },
      ],
    },
  },
  'zh-CN': {
    clients: {
      claude: {
        appliesTo: '适用于网页版和桌面应用',
        blocks: [
          {
            kind: 'steps',
            items: [
              { text: '打开设置，选择「Connectors」。' },
              { text: '选择「Add custom connector」，然后填写：', sub: ['名称：tessaLoom', 'URL：{{MCP_URL}}'] },
              { text: '选择「Connect」，在打开的浏览器窗口里允许访问。' },
            ],
          },
          { kind: 'tip', text: '在对话中，可以从输入框旁的工具菜单开启 tessaLoom。' },
        ],
      },
      chatgpt: {
        appliesTo: '适用于网页版',
        blocks: [
          {
            kind: 'steps',
            items: [
              { text: '打开设置，选择「Apps & Connectors」，再选择「Advanced settings」。' },
              { text: '开启「Developer mode」，然后返回。' },
              {
                text: '选择「Create」，然后填写：',
                sub: ['名称：tessaLoom', 'MCP server URL：{{MCP_URL}}', 'Authentication：OAuth'],
              },
              { text: '再次选择「Create」，在打开的浏览器窗口里允许访问。' },
            ],
          },
          { kind: 'tip', text: '如果看不到这些设置，说明你的套餐不支持自定义连接器。' },
        ],
      },
      'claude-code': {
        appliesTo: '在终端中使用',
        blocks: [
          { kind: 'command', text: 'claude mcp add --transport http tessaloom {{MCP_URL}}' },
          {
            kind: 'steps',
            items: [
              { text: '在终端里运行这条命令。' },
              { text: '启动 Claude Code，输入 /mcp。' },
              { text: '选择 tessaloom，再选择「Authenticate」，然后在浏览器里允许访问。' },
            ],
          },
        ],
      },
      codex: {
        appliesTo: '在终端中使用',
        blocks: [
          { kind: 'command', text: 'codex mcp add tessaloom --url {{MCP_URL}}' },
          { kind: 'command', text: 'codex mcp login tessaloom' },
          {
            kind: 'steps',
            items: [{ text: '在终端里依次运行这两条命令。' }, { text: '在浏览器里允许访问，然后启动 Codex。' }],
          },
        ],
      },
    },
    skill: {
      appliesTo: '适用于支持技能的 {{APP}}',
      blocks: [
        { kind: 'command', text: '请从 {{SKILL_REPO}} 安装这个技能，并用它来使用我的 tessaLoom 笔记。' },
        {
          kind: 'steps',
          items: [
            { text: '把这段话发送给 {{APP}}。' },
            { text: '当 {{APP}} 询问访问密钥时，粘贴这个设置页里的密钥。' },
            { text: '让它找一条你的笔记，看看是否成功。' },
          ],
        },
        { kind: 'tip', text: '重置访问密钥后，请把新密钥告诉 {{APP}}。' },
      ],
    },
  },
}
