// What all pages share: the two ways to reach the client, the organisation's data, and small building blocks.

const pages = {}; // by the name that the service puts into <body data-page>
const query = new URLSearchParams(location.search);
const isChinese = navigator.languages[0].startsWith('zh');
const say = (english, chinese) => isChinese ? chinese : english;

// A page has either the global functions QtBridge_*, or web messages.
const hasFunctions = 'QtBridge_LoadFinish' in window;

function send(name, param = {}) {
    chrome.webview.postMessage(JSON.stringify({name: 'QtBridge_' + name, param, from: 'web'}));
}

function onMessage(name, listener) {
    chrome.webview.addEventListener('message', event => {
        const message = JSON.parse(event.data);
        if (message.name === 'QtBridge_Call_' + name)
            listener(typeof message.param === 'string' ? JSON.parse(message.param) : message.param);
    });
}

function ask(name, param, replyName = name) {
    return new Promise(resolve => {
        onMessage(replyName, resolve);
        send(name, param);
    });
}

// For the requests that have the same name and argument on both ways.
function tell(name, param = {}) {
    hasFunctions ? window['QtBridge_' + name](JSON.stringify(param)) : send(name, param);
}

async function fromClient(name, param = {}) {
    return hasFunctions ? JSON.parse(window['QtBridge_' + name](JSON.stringify(param))) : ask(name, param);
}

function download(path, fileName) {
    const url = location.origin + path;
    hasFunctions ? QtBridge_Download(JSON.stringify(url), fileName) : send('DownloadFile', {url, strFileName: fileName});
}

async function callService(path, fields = {}) {
    const {token} = (await fromClient('LoginDataCallBack')).data || {};
    const response = await fetch('/pages/' + path, {
        method: 'POST', headers: {token, 'Content-Type': 'application/json'}, body: JSON.stringify(fields)});
    const reply = await response.json();
    if (reply.code !== 0)
        throw new Error(reply.msg);
    return reply.data;
}

const organisation = () => callService('organisation');

// h('p.quiet', {id: 'note'}, 'text', child): strings always become plain text.
function h(selector, ...content) {
    const [tag, ...classes] = selector.split('.');
    const element = document.createElement(tag || 'div');
    element.classList.add(...classes);
    for (const item of content.flat())
        item.constructor === Object ? Object.assign(element, item) : element.append(item);
    return element;
}

const show = (...content) => document.body.replaceChildren(...content);
const button = (id, text, onclick) => h('button', {id, onclick}, text);
const primaryButton = (id, text, onclick) => h('button.primary', {id, onclick}, text);
const heading = (title, ...actions) => h('header', h('h1', title), actions);
const card = (title, ...content) => h('.card', h('h2', title), ...content);
const figures = pairs => h('.figures', pairs.map(([name, value]) => h('.card', h('small', name), h('b', value))));
const field = (name, input) => h('label', name, input);
const table = (titles, rows) =>
    h('table', h('tr', titles.map(title => h('th', title))), rows.map(row => h('tr', row.map(cell => h('td', cell)))));
const stillOf = camera => h('img', {src: '/pages/stills/' + camera.deviceId, alt: ''});
const stateOf = isOnline => isOnline ? h('span.state', say('Online', '在线')) : h('span.state.off', say('Offline', '离线'));
const hasVideo = camera => camera.isOnline && camera.family < 4;

const cameraTiles = (cameras, onclick) => h('.tiles', cameras.map(camera =>
    h('button.tile', {id: camera.deviceId, onclick: () => onclick(camera)}, stillOf(camera), camera.name, h('small', camera.branchName))));

// "2024-05-17 09:30:00", in local time.
const timeText = ms => new Date(ms - new Date(ms).getTimezoneOffset() * 60000).toISOString().slice(0, 19).replace('T', ' ');

const alarmName = type => ({
    PEOPLE: say('Person', '人形'), MoveDetection: say('Motion', '移动侦测'), FACE: say('Face', '人脸'),
    VOICE: say('Sound', '声音'), LIFT_BIKE: say('Bicycle', '自行车'), LIFT_CAR: say('Vehicle', '车辆'),
    highThrowAlarm: say('Thrown object', '高空抛物')})[type] || say('Alarm', '告警');

function showFailure(error) {
    show(h('.card.narrow', h('h2', say('This page needs a signed-in client', '请在客户端登录后查看本页')), h('p.quiet', error.message),
           hasFunctions ? primaryButton('signIn', say('Sign in again', '重新登录'), () => QtBridge_ReLogin()) : []));
}

addEventListener('DOMContentLoaded', async () => {
    try {
        await pages[document.body.dataset.page]();
        document.body.dataset.state = 'ready';
    } catch (error) {
        showFailure(error);
    }
});
